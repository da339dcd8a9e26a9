/*
 * Fetches from the database what the current-account calculation needs: punches and attendance
 * adjustments, order lines, and a company's earlier monthly closings. Punches take one of two
 * routes: percorrerOPonto opens them here, batch by batch, through whichever FonteDasBatidas the
 * caller picks, while lerPontoPorAbrir hands them over unopened for another thread.
 * lerContaDaEmpresa reads the headers first, because the last closing found there decides which
 * orders and lots are read next. Nothing here writes.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { Filtro } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { type Mes, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { fatiar } from '@/data/empresa/fatiar'
import type { Ler } from '@/data/leituras/colecoes'
import { leitorDeUmaVez } from '@/data/servidor/leitorDoAmbiente'
import { emFatias } from '@/data/trabalho/emFatias'
import { type BatidasPorPessoa, buscasDasBatidas, comMargem, leitorDasBatidas } from '@/escalas/batidas/batidasReunidas'
import { buscasDoPonto, porPessoa } from '@/escalas/batidas/registrosDoPonto'
import { lerBatidasPorAbrir } from '@/ponto/frequencia/servidor/batidasPorAbrir'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import { pedidosDoAmbiente } from '../../pedidos/servidor/guarda'
import type { LinhasDoPedido, PedidoBeneficio } from '../../pedidos/tipos'
import { competenciaAtras, conferirCadeia, pedidosDaCadeia, ultimaApuracaoAntesDe } from '../cadeia'
import { conferirLotes, idDaVersao } from '../lotes'
import type { PontoDoMes } from '../mesNaConta'
import { APURACOES, type ApuracaoBeneficio, LOTES_DAS_APURACOES, type LoteDaApuracao } from '../tipos'

/**
 * The ids of a batch become the list of one 'in' filter, so this number bounds both the query and
 * the people whose punches are held at once.
 */
const PESSOAS_POR_LEITURA = 50

type FonteDasBatidas = (ler: Ler, periodo: Periodo) => Promise<BatidasPorPessoa>

/** Só o registro de cada batida diz em que posto ela foi feita. */
export const batidasComOPosto: FonteDasBatidas = async (ler, periodo) => {
  // The bounds come from the period after comMargem, not from the bare month, and both ends are
  // inclusive.
  const { de, ate } = limitesDoPeriodo(comMargem(periodo))
  return porPessoa(await ler('pontos', ['data', '>=', de], ['data', '<=', ate]))
}

/** Um registro por pessoa e mês: basta para saber em que dias ela veio. */
export const batidasReunidas: FonteDasBatidas = async (ler, periodo) => {
  // The searches start together and their results are joined into one list before being read; if
  // one fails, the whole read fails.
  const buscas = buscasDasBatidas(periodo).map(({ colecao, filtros }) => ler(colecao, ...filtros))
  return leitorDasBatidas(periodo)((await Promise.all(buscas)).flat())
}

interface LeituraDoPonto {
  mes: Mes
  pessoasIds: readonly string[]
  fonte: FonteDasBatidas
  semPressa?: boolean
}

/** Só as batidas de umas tantas pessoas ficam na memória de cada vez. */
export async function percorrerOPonto(
  banco: Pick<Banco, 'buscar'>,
  ambiente: string,
  { mes, pessoasIds, fonte, semPressa }: LeituraDoPonto,
  ver: (funcionarioId: string, ponto: PontoDoMes) => void,
): Promise<void> {
  // Expects mes as year and month: 2026-06 gives 2026-06-01 to 2026-06-30.
  const periodo = { de: `${mes}-01`, ate: ultimoDiaDoMes(mes) }
  const ler = leitorDeUmaVez(banco, ambiente)
  // Read once, before the batches and without a filter on pessoasIds, so each call to ver receives
  // the same adjustments map.
  const ajustes = porPessoa(await ler('frequencia_ajustes', ...buscasDoPonto(periodo).ajustes.filtros))
  for (const ids of fatiar(pessoasIds, PESSOAS_POR_LEITURA)) {
    // Puts the batch's ids in front of the filters the source asks for, so a source needs to know
    // nothing about batches. With 120 people it runs for 50, 50 and 20.
    const lerDelas = (colecao: string, ...filtros: Filtro[]) => ler(colecao, ['funcionarioId', 'in', ids], ...filtros)
    const pontos = await fonte(lerDelas as Ler, periodo)
    // Waiting here keeps the next batch from loading before this one has been seen. The pontos
    // given to ver cover this batch's people only.
    await emFatias(ids, id => ver(id, { pontos, ajustes }), { semPressa })
  }
}

/** O ponto de todos como está guardado: quem o abre é outra linha de trabalho. */
export async function lerPontoPorAbrir(banco: Banco, ambiente: string, mes: Mes) {
  const periodo = { de: `${mes}-01`, ate: ultimoDiaDoMes(mes) }
  const pontos = await lerBatidasPorAbrir(banco, ambiente, periodo)
  const { colecao, filtros } = buscasDoPonto(periodo).ajustes
  // Goes out as a flat list; the job that receives it groups it by person.
  const ajustes = await banco.buscar<AjusteDeFrequencia>(caminhoDaColecao(ambiente, colecao), { filtros })
  return { pontos, ajustes }
}

/** As que não vierem inteiras ficam de fora, e quem as procurar diz que faltaram. */
export async function lerLinhas(banco: Banco, ambiente: string, pedidos: readonly PedidoBeneficio[]) {
  // The lookup has three answers: the lines, null when the read itself gave null, and undefined
  // when it failed or the order was not among those given.
  const lidas = new Map<string, LinhasDoPedido | null>()
  for (const pedido of pedidos)
    try {
      lidas.set(pedido.id, await pedidosDoAmbiente(banco, ambiente).linhas(pedido))
    } catch (erro) {
      // Only a cloud error costs just its own order; anything else stops the whole read.
      if (!(erro instanceof ErroDaNuvem)) throw erro
    }
  return (pedidoId: string) => lidas.get(pedidoId)
}

/** A conta de uma empresa vista de um mês: a última apuração de antes dele, se ainda vale, e os pedidos que a conferem. */
export async function lerContaDaEmpresa(
  de: Banco | Transacao,
  ambiente: string,
  alvo: { competencia: Mes; empresaId: string },
) {
  const daEmpresa: Filtro = ['empresaId', '==', alvo.empresaId]
  const cabecalhos = await de.buscar<ApuracaoBeneficio>(caminhoDaColecao(ambiente, APURACOES), { filtros: [daEmpresa] })
  const ultima = ultimaApuracaoAntesDe(cabecalhos, alvo)
  // Counts back from the last closing or, when there is none, from the target month itself.
  const desde = competenciaAtras(ultima?.competencia ?? alvo.competencia)
  // Months compare as text, which follows the calendar in year-month form. The target month stays
  // out: for 2026-09, the closing of 2026-08 can enter and that of 2026-09 cannot.
  const cadeia = cabecalhos.filter(({ competencia }) => competencia >= desde && competencia < alvo.competencia)
  const pedidos = await pedidosDoAmbiente(de, ambiente).pedidos([daEmpresa, pedidosDaCadeia(cadeia)])
  // Lots are sought by the id of this exact version, so those of another version of the same month
  // do not mix in.
  const lotes = ultima
    ? await de.buscar<LoteDaApuracao>(caminhoDaColecao(ambiente, LOTES_DAS_APURACOES), {
        filtros: [['versaoId', '==', idDaVersao(ultima)]],
      })
    : []
  const conferida = ultima && conferirLotes(ultima, lotes)
  // retrato is null both when there is no earlier closing and when its lots yield no apuracao; in
  // the second case invalidas can hold the reason, under the closing's id. It never has more than
  // one entry.
  return {
    cabecalhos,
    pedidos,
    ultima,
    retrato: conferida?.apuracao ?? null,
    estado: conferirCadeia(cadeia, pedidos),
    invalidas: new Map(ultima && conferida?.motivo ? [[ultima.id, conferida.motivo]] : []),
  }
}

export type ContaDaEmpresa = Awaited<ReturnType<typeof lerContaDaEmpresa>>
