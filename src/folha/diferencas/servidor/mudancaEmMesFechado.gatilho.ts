import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { type Casa, type Disparo, gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '../../folhaFechada'
import {
  type ColecaoDoPagamento,
  fechamentosAtingidos,
  mudouAlgumDia,
  TRECHOS_DO_REGISTRO,
  type Trecho,
  trechosDe,
} from '../diasQueMudaram'
import { idDoRecado } from '../recados'
import type { RecadoDoMesFechado } from '../tipos'

type DeAlguem = { funcionarioId?: string }

async function deixarRecados(
  { ambiente, em }: Disparo<DeAlguem>,
  { banco }: Casa,
  funcionarioId: string,
  [antes, depois]: [Trecho[], Trecho[]],
) {
  const [primeiroDia] = [...antes, ...depois].map(({ de }) => de).sort()
  if (!primeiroDia || !mudouAlgumDia(antes, depois)) return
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
    if (ultimaMudancaEm <= fechadaEm || !linhas.some(({ registroId }) => registroId === id)) continue
    const caminho = `${raiz}/recados_do_mes_fechado/${idDoRecado(competencia, funcionarioId)}`
    await banco.transacao(async t => {
      const recado = await t.ler<RecadoDoMesFechado>(caminho)
      if ((recado?.ultimaMudancaEm ?? '') < ultimaMudancaEm)
        t.mesclar(caminho, { competencia, funcionarioId, ultimaMudancaEm })
    })
  }
}

/** O que mexe nos dias de um mês já pago deixa um recado: é por ele que o DP fica sabendo. */
export default gatilho<DeAlguem>({
  colecao: Object.keys(TRECHOS_DO_REGISTRO),
  async executar(disparo, casa) {
    const { id, antes, depois } = disparo
    const colecao = disparo.colecao as ColecaoDoPagamento
    // Uma transferência abre uma lotação sem data de começo, e nem por isso muda os meses que passaram.
    if (colecao === 'escalas' && !(antes && depois)) return
    const dono = (registro: DeAlguem | null) => (colecao === 'funcionarios' ? id : registro?.funcionarioId)
    for (const pessoa of new Set([dono(antes), dono(depois)])) {
      const dela = (registro: DeAlguem | null) => trechosDe(colecao, dono(registro) === pessoa ? registro : null)
      if (pessoa) await deixarRecados(disparo, casa, pessoa, [dela(antes), dela(depois)])
    }
  },
})
