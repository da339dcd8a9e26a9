import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { lerComLinhas } from '@nuvem/servidor/linhas'
import type { Ferias } from '@/afastamentos/tipos'
import { type Mes, proximaCompetencia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { calcularMes } from '../../calculo/calcularMes'
import { descontoAnteriorPedido } from '../../calculo/resultado'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { deveAParte } from '../../diferencas/mudancasDepoisDoPagamento'
import {
  type CabecalhoDaFolha,
  FOLHA_COM_LINHAS,
  type LeituraDaConta,
  partesDoIdDaFolha,
  soDizOQueSePagou,
} from '../../folhaFechada'
import { assinaturaDaLinha } from '../planoDoFechamento'
import { quemMudou } from './quemMudou'

async function quemJaRecebeuDiferenca(banco: Banco, ambiente: string, competencia: Mes): Promise<Set<string>> {
  const buscar = (colecao: string, ...filtros: Filtro[]) =>
    banco.buscar<{ funcionarioId: string }>(caminhoDaColecao(ambiente, colecao), { filtros })
  const lancadas = await buscar('lancamentos_previa', ['referencia', '==', competencia], ['situacao', '==', 'ativo'])
  const pagasAParte = await buscar('folhas_complementares_linhas', ['competencia', '==', competencia])
  return new Set([...lancadas, ...pagasAParte].map(({ funcionarioId }) => funcionarioId))
}

/**
 * O 13º e as férias pagam-se antes da folha do mês: um aumento, ou uma tabela da lei, que veio entre os dois já lhes deve. E a folha
 * que se fechou outra vez depois de paga pode ter fechado por menos do que alguém recebeu.
 */
async function jaSePagouAlgo(banco: Banco, ambiente: string, { id, pagaDesde }: FolhaPorRever): Promise<boolean> {
  const { competencia } = partesDoIdDaFolha(id)
  if (pagaDesde || competencia.endsWith('-12')) return true
  const ferias = await banco.buscar<Ferias>(caminhoDaColecao(ambiente, 'ferias'), {
    filtros: [
      ['inicio', '>=', `${competencia}-01`],
      ['inicio', '<=', ultimoDiaDoMes(competencia)],
    ],
  })
  return ferias.some(({ status }) => status === 'Paga')
}

type FolhaPorRever = Pick<CabecalhoDaFolha, 'id' | 'pagaDesde'>

const NINGUEM: { aDizer: string[]; aQuemSeDeve: string[] } = { aDizer: [], aQuemSeDeve: [] }

/**
 * Das linhas recém-fechadas, as que já não são a conta de agora ou têm diferença já paga por fora; e as que, sem isso, têm o que
 * acertar. Com a leitura da conta, só se refaz a de quem teve algum registro gravado depois dela.
 */
export async function quemRever(
  banco: Banco,
  ambiente: string,
  fechada: FolhaPorRever,
  fechou: (pessoa: string) => boolean,
  leitura?: LeituraDaConta | null,
): Promise<typeof NINGUEM> {
  const { id } = fechada
  const { competencia } = partesDoIdDaFolha(id)
  const comDiferenca = await quemJaRecebeuDiferenca(banco, ambiente, competencia)
  const mudaram = leitura ? await quemMudou(banco, ambiente, id, leitura) : null
  const nadaMudou = mudaram && !mudaram.size && !comDiferenca.size
  if (nadaMudou && !(await jaSePagouAlgo(banco, ambiente, fechada))) return NINGUEM
  const seRefaz = (pessoa: string) => !mudaram || mudaram.has(pessoa)
  const contexto = await lerMesDaFolha(banco, ambiente, { ...partesDoIdDaFolha(id), hoje: hoje() })
  const folha = contexto.fechadasDoMes.find(desta => desta.id === id && !desta.reabertaEm)
  const linhas = folha?.linhas.filter(({ funcionarioId }) => fechou(funcionarioId)) ?? []
  const funcionarios = linhas.flatMap(({ funcionarioId }) =>
    seRefaz(funcionarioId) ? (contexto.quadro.get(funcionarioId) ?? []) : [],
  )
  const { pessoas, saidas } = await calcularMes({ ...contexto, funcionarios })
  const deAgora = new Map([...pessoas, ...saidas].map(pessoa => [pessoa.func.id, assinaturaDaLinha(pessoa)]))
  const aDizer = linhas.flatMap(linha => {
    const { funcionarioId } = linha
    const continuaSemOMes = soDizOQueSePagou(linha) && !deAgora.has(funcionarioId)
    const outraConta =
      seRefaz(funcionarioId) && !continuaSemOMes && deAgora.get(funcionarioId) !== assinaturaDaLinha(linha)
    return outraConta || comDiferenca.has(funcionarioId) ? funcionarioId : []
  })
  const jaDitos = new Set(aDizer)
  const aQuemSeDeve = linhas.flatMap(linha =>
    !jaDitos.has(linha.funcionarioId) && deveAParte(contexto, linha) ? linha.funcionarioId : [],
  )
  return { aDizer, aQuemSeDeve }
}

/**
 * O desconto que não cabe num mês é do seguinte: se este já foi pago, pela mesma empresa ou por aquela para onde a pessoa foi, uma
 * correção no primeiro o deixa a mais ou a menos.
 */
export async function quemFoiCobradoPeloQueSobrava(
  banco: Banco,
  ambiente: string,
  id: string,
  fechou: (pessoa: string) => boolean,
) {
  const seguinte = proximaCompetencia(partesDoIdDaFolha(id).competencia)
  const doSeguinte = await banco.buscar(caminhoDaColecao(ambiente, FOLHA_COM_LINHAS.colecao), {
    filtros: [['competencia', '==', seguinte]],
  })
  if (!doSeguinte.length) return []
  const [folha, ...pagas] = await Promise.all(
    [id, ...doSeguinte.map(paga => paga.id)].map(qual => lerComLinhas(banco, ambiente, FOLHA_COM_LINHAS, qual)),
  )
  const sobrou = new Map(folha?.linhas.map(({ funcionarioId, r }) => [funcionarioId, r.descontoAdiado]))
  const linhas = pagas.flatMap(paga => paga?.linhas ?? [])
  return linhas.flatMap(({ funcionarioId, r }) => {
    const pedido = descontoAnteriorPedido(r)
    const mudou = (sobrou.get(funcionarioId) ?? pedido) !== pedido
    return mudou && fechou(funcionarioId) ? { competencia: seguinte, funcionarioId } : []
  })
}
