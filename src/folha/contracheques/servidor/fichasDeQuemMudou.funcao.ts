import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Funcionario } from '@/cadastro/tipos'
import { ehMes, type Mes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { alcancaEmpresa } from '@/sessao/permissoes/limites'
import { comAsLinhasLidas, type RegistroDe } from '../../calculo/registrosDaFolha'
import {
  competenciaDoDecimo,
  DECIMO_COM_LINHAS,
  type DecimoFechado,
  PARCELAS_DO_DECIMO,
  parcelasFechadas,
} from '../../decimo/decimoFechado'
import { COMPLEMENTAR_COM_LINHAS } from '../../diferencas/folhaComplementar'
import { cuidaDaFolha } from '../../direitos'
import { FOLHA_COM_LINHAS } from '../../folhaFechada'
import type { FichaDoContracheque } from '../contrachequeDoMes'

/** `empresaId` é a que a pagou. */
export type FichaDeQuemMudou = FichaDoContracheque & Pick<Funcionario, 'id' | 'empresaId'>

const pessoas = z.array(z.string().max(200)).max(20_000)
const entrada = z.union([
  z.object({ competencia: z.string().refine(ehMes), pessoas }),
  z.object({ ano: z.number().int(), parcela: z.enum(PARCELAS_DO_DECIMO), pessoas }),
])

/** Quem pagou a quem, e o mês do contracheque. */
interface Pagamento {
  funcionarioId: string
  empresaId: string | null
  competencia: Mes
}

const doMes = async (banco: Banco, raiz: string, competencia: Mes, quem: Filtro): Promise<Pagamento[]> =>
  (
    await Promise.all(
      [FOLHA_COM_LINHAS, COMPLEMENTAR_COM_LINHAS].map(({ linhas }) =>
        banco.buscar<Pagamento>(`${raiz}/${linhas}`, { filtros: [quem, ['competencia', '==', competencia]] }),
      ),
    )
  ).flat()

async function doDecimo(
  banco: Banco,
  raiz: string,
  { ano, parcela }: Pick<DecimoFechado, 'ano' | 'parcela'>,
  quem: Filtro,
): Promise<Pagamento[]> {
  const doAno: Filtro = ['ano', '==', ano]
  const [decimos, linhas] = await Promise.all([
    banco.buscar<RegistroDe['decimos']>(`${raiz}/${DECIMO_COM_LINHAS.colecao}`, { filtros: [doAno] }),
    banco.buscar<RegistroDe['linhasDoDecimo']>(`${raiz}/${DECIMO_COM_LINHAS.linhas}`, { filtros: [quem, doAno] }),
  ])
  return parcelasFechadas(comAsLinhasLidas(decimos, linhas), ano, parcela).flatMap(decimo =>
    decimo.linhas.map(({ funcionarioId }) => ({
      funcionarioId,
      empresaId: decimo.empresaId,
      // Paga-se a meio do mês: quem se transferiu depois já conta esse mês na outra empresa.
      competencia: competenciaDoDecimo(decimo),
    })),
  )
}

/**
 * Quem só cuida de uma empresa já não lê a ficha de quem passou a outra, transferido ou com a empresa trocada na própria ficha, e
 * o contracheque que ela lhe pagou ainda é dela: vai só o que esse papel diz da pessoa.
 */
export default funcao({
  entrada,
  quem: cuidaDaFolha,
  async executar(pedido, { banco, ator }): Promise<FichaDeQuemMudou[]> {
    const raiz = `orgs/${ator.orgId}`
    const quem: Filtro = ['funcionarioId', 'in', pedido.pessoas]
    const pagamentos =
      'ano' in pedido ? await doDecimo(banco, raiz, pedido, quem) : await doMes(banco, raiz, pedido.competencia, quem)
    const daqui = pagamentos.filter(({ empresaId }) => !!empresaId && alcancaEmpresa(ator, empresaId))
    if (!daqui.length) return []
    const ids = [...new Set(daqui.map(({ funcionarioId }) => funcionarioId))]
    const fichas = mapaPorId(
      await banco.buscar<Funcionario>(`${raiz}/funcionarios`, { filtros: [[CAMPO_ID, 'in', ids]] }),
    )
    const porEmpresa = new Map(daqui.map(pago => [`${pago.funcionarioId} ${pago.empresaId}`, pago]))
    return [...porEmpresa.values()].flatMap(({ funcionarioId: id, empresaId, competencia }) => {
      const ficha = fichas.get(id)
      if (!ficha) return []
      const { nome, matricula = '', cargo = '', admissao = '', cpf = '' } = noContratoDoMes(ficha, competencia)
      return { id, empresaId: empresaId!, nome, matricula, cargo, admissao, cpf }
    })
  },
})
