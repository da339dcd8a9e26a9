import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { type Disparo, gatilho, type Meios } from '@nuvem/servidor/funcoes/funcao'
import { hoje } from '@/data/calendario/fuso'
import { mudaOsAfastamentos } from '@/esocial/afastamentos/registrosDosAfastamentos'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '../../folhaFechada'
import {
  type ColecaoDoPagamento,
  fechamentosAtingidos,
  mudouAlgumDia,
  podeEstarPago,
  primeiroDiaQueMudou,
  TRECHOS_DO_REGISTRO,
  type Trecho,
  trechosDe,
} from '../diasQueMudaram'
import { deixarRecado } from './deixarRecado'
import { reverDiasDaEmpresa } from './reverDiasDaEmpresa'

type DeAlguem = { funcionarioId?: string }
type MudancaDeAlguem = { funcionarioId: string; antes: Trecho[]; depois: Trecho[] }

async function deixarRecados(
  disparo: Disparo<DeAlguem>,
  { banco }: Meios,
  { funcionarioId, antes, depois }: MudancaDeAlguem,
) {
  const { ambiente, em } = disparo
  const primeiroDia = primeiroDiaQueMudou(antes, depois)
  if (!primeiroDia) return
  if (mudaOsAfastamentos(disparo)) await reverDiasDaEmpresa(banco, ambiente, { funcionarioId, primeiroDia, em })
  const raiz = `orgs/${ambiente}`
  const ultimaMudancaEm = em.toISOString()
  const fechadas = await banco.buscar<CabecalhoDaFolha>(`${raiz}/${FOLHA_COM_LINHAS.colecao}`, {
    filtros: [['competencia', '>=', primeiroDia.slice(0, 7)]],
  })
  for (const { id, competencia, fechadaEm } of fechamentosAtingidos(fechadas, antes, depois)) {
    const linhas = await banco.buscar<LinhaGuardada>(`${raiz}/${FOLHA_COM_LINHAS.linhas}`, {
      filtros: [
        ['funcionarioId', '==', funcionarioId],
        ['competencia', '==', competencia],
      ],
    })
    if (ultimaMudancaEm > fechadaEm && linhas.some(({ registroId }) => registroId === id))
      await deixarRecado(banco, ambiente, { competencia, funcionarioId, ultimaMudancaEm })
  }
}

/** De quem era o registro e de quem ficou sendo, com o que mudou nos dias de cada um. */
function mudancasDeCadaUm(mudanca: Pick<Disparo<DeAlguem>, 'colecao' | 'antes' | 'depois'>): MudancaDeAlguem[] {
  const { antes, depois } = mudanca
  const colecao = mudanca.colecao as ColecaoDoPagamento
  // Uma transferência abre uma lotação sem data de começo, e nem por isso muda os meses que passaram; nem uma ficha nova.
  if ((colecao === 'escalas' || colecao === 'funcionarios') && !(antes && depois)) return []
  const dono = (registro: typeof antes) => (colecao === 'funcionarios' ? registro?.id : registro?.funcionarioId)
  return [...new Set([dono(antes), dono(depois)])].flatMap(funcionarioId => {
    const dela = (registro: typeof antes) => trechosDe(colecao, dono(registro) === funcionarioId ? registro : null)
    const trechos = { antes: dela(antes), depois: dela(depois) }
    return funcionarioId && mudouAlgumDia(trechos.antes, trechos.depois) ? { funcionarioId, ...trechos } : []
  })
}

/** O que mexe nos dias de um mês já pago deixa um recado: é por ele que o DP fica sabendo. */
export default gatilho<DeAlguem>({
  colecao: Object.keys(TRECHOS_DO_REGISTRO),
  quando: mudanca =>
    mudancasDeCadaUm(mudanca).some(({ antes, depois }) => [...antes, ...depois].some(t => podeEstarPago(t, hoje()))),
  async executar(disparo, meios) {
    for (const mudanca of mudancasDeCadaUm(disparo)) await deixarRecados(disparo, meios, mudanca)
  },
})
