/*
 * Proposes, for each bank statement line, the open titles it may settle, and singles one out only
 * when nothing competes for it. Money coming in goes through the debt finder and money going out
 * through indexes of open expenses, both prepared once before the lines are read. A second pass
 * compares the lines with one another, because two of them may claim the same title. Titles marked
 * as paid in the period with no matching amount in the statement are gathered separately and raise
 * a warning.
 */
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { type Despesa, vencimentoDaDespesa } from '@/data/lancamentos/despesa'
import {
  DIAS_PARA_SE_PAGAR,
  ehDiariaPorPagar,
  foiODinheiroQueVoltou,
  podeSerDaNoite,
} from '@/eventos/livros/diariasPorPagar'
import { ehProvisaoDaFolha } from '@/folha/contas/categoriasDaFolha'
import { saldoAPagar } from '../../saldoDaDespesa'
import { nomeAparece } from '../linhas/memo'
import {
  type Candidato,
  comOsNomeadosPrimeiro,
  comoCandidato,
  MAIS_CANDIDATOS,
  montarAgenda,
  type Oferta,
  procurarNaAgenda,
} from './agendaDeTitulos'
import { ehDeOutraConta } from './baixasAEspera'
import { carimbosDoTitulo } from './carimbos'
import { type Divida, procuradorDaDivida, type QuemDeve } from './dividaDeQuemPagou'
import { pixPelaPessoa } from './pixDaPessoa'
import { ehOArquivoInteiro } from './pixDasRemessas'
import type { DeQuemANomeia, Titulo, Titulos, TransacaoDoExtrato } from './tipos'
import {
  baixasDoTitulo,
  comEncargosDoAtraso,
  descricaoDaDespesa,
  descricaoDoTitulo,
  ehDosEventos,
  folgaDoTitulo,
  folgaDoValor,
  JANELA_DE_DIAS,
  MAIS_ENCARGOS,
  todosOsTitulos,
  umaDespesa,
} from './titulo'

/** Os títulos em aberto que uma linha pode pagar e, se o dinheiro entra, de quem ele é. */
export interface EmAberto {
  /**
   * Order carries meaning: a sole suggestion is accepted only if it is the first candidate.
   */
  candidatos: readonly Candidato[]
  divida?: Divida
}

export interface LinhaSugerida extends EmAberto {
  transacao: TransacaoDoExtrato
  sugestaoUnica: Candidato | null
  jaConciliada: boolean
}

export interface Sugestoes {
  linhas: LinhaSugerida[]
  jaConciliadas: number
  comSugestaoUnica: number
  /**
   * Lines of value zero are not counted here, though they never get candidates.
   */
  semCandidato: number
  pagosSemBanco: Oferta[]
  avisos: string[]
}

type LinhaPorCasar = Parameters<ReturnType<typeof procuradorDaDivida>>[0]

interface Pedido extends Titulos, QuemDeve {
  transacoes: readonly TransacaoDoExtrato[]
  fitidsUsados: ReadonlySet<string>
  contaId?: string | null
  de?: Dia | null
  ate?: Dia | null
  janelaDeDias?: number
  deQuemANomeia?: DeQuemANomeia
  /** Das contas do valor exato de uma linha, a que ela paga sem ninguém olhar; sem isto, só a que é a única. */
  semDuvida?: (transacao: TransacaoDoExtrato, iguais: readonly Candidato[]) => Candidato | null
}

/**
 * The expense travels with the offer so that the search filters can inspect it without another
 * lookup.
 */
type OfertaAPagar = Oferta & { folgaDoTitulo: number; despesa: Despesa }

/**
 * Returns an array of zero or one offer for use with flatMap; expenses with no due date and
 * payroll provisions yield none.
 */
function ofertaDaDespesa(despesa: Despesa): OfertaAPagar[] {
  const data = vencimentoDaDespesa(despesa)?.slice(0, 10)
  if (!data || ehProvisaoDaFolha(despesa)) return []
  const descricao = descricaoDaDespesa(despesa)
  // Campo a campo: feitas com `...`, as ofertas leem-se seis vezes mais devagar, e são milhares por linha.
  return [
    {
      lado: 'despesa',
      id: despesa.id,
      descricao,
      valorCentavos: saldoAPagar(despesa),
      data,
      doEvento: ehDosEventos(despesa),
      folgaDoTitulo: folgaDoTitulo(umaDespesa(despesa)),
      despesa,
    },
  ]
}

/**
 * Drops expenses whose outstanding balance is already zero.
 */
const temValor = ({ valorCentavos }: Oferta) => valorCentavos > 0

/** Prepara os títulos em aberto uma vez, e devolve quem acha os de cada linha. */
export function procuradorDeCandidatos(livros: Pick<Pedido, 'despesas' | 'janelaDeDias' | 'deQuemANomeia'> & QuemDeve) {
  const divida = procuradorDaDivida(livros)
  const aPagar = procuradorDeContas(livros)
  return (linha: LinhaPorCasar): EmAberto => {
    // Zero pays nothing, negative amounts look for expenses, and positive ones fall through to the
    // debt finder.
    if (linha.valorCentavos <= 0) return { candidatos: linha.valorCentavos ? aPagar(linha) : [] }
    const deve = divida(linha)
    return { candidatos: deve.candidatos, divida: deve }
  }
}

function procuradorDeContas({
  despesas,
  janelaDeDias = JANELA_DE_DIAS,
  deQuemANomeia,
}: Pick<Pedido, 'despesas' | 'janelaDeDias' | 'deQuemANomeia'>) {
  const ofertasAPagar = despesas.flatMap(ofertaDaDespesa).filter(temValor)
  // Event day rates still to be paid get their own agenda because they follow a different date
  // window and never count as an exact match by value alone. daPessoa below receives both kinds.
  const daFila = montarAgenda(ofertasAPagar.filter(ehDiariaPorPagar))
  const aPagar = montarAgenda(ofertasAPagar.filter(um => !ehDiariaPorPagar(um)))
  const daPessoa = pixPelaPessoa(ofertasAPagar, despesas)
  return (transacao: LinhaPorCasar): Candidato[] => {
    const { data, memo, valorCentavos: comSinal } = transacao
    const valorCentavos = Math.abs(comSinal)
    const dela = daPessoa(transacao)
    // A match by person ends the search: approximate values, day rates and late charges are not
    // tried after it.
    if (dela.length) {
      // Quem trabalha nos eventos também pode ter outra coisa a receber, do mesmo valor.
      const outrasContas = procurarNaAgenda(aPagar, {
        data,
        valorCentavos,
        janelaDeDias,
        folga: 0,
        // Beyond the exact value, the supplier's name must appear in the memo, and titles already
        // in `dela` are skipped so none is offered twice.
        serve: ({ id, despesa }) =>
          nomeAparece(despesa.fornecedorNome ?? '', memo) && !dela.some(({ oferta }) => oferta.id === id),
      })
      return [...dela, ...outrasContas].slice(0, MAIS_CANDIDATOS).map(um => {
        const candidato = comoCandidato(um, comSinal)
        // Clearing valorExato keeps the candidate visible but out of the exact ones that semDuvida
        // chooses from.
        const voltou = foiODinheiroQueVoltou(um.oferta.despesa!, data)
        return voltou ? { ...candidato, valorExato: false } : candidato
      })
    }
    const achar = (folga: number, serve: (oferta: OfertaAPagar) => boolean) =>
      procurarNaAgenda(aPagar, { data, valorCentavos, janelaDeDias, folga, serve })
    const procurar = (...como: Parameters<typeof achar>) => achar(...como).map(um => comoCandidato(um, valorCentavos))
    const exatos = comOsNomeadosPrimeiro<OfertaAPagar>(
      (serve = () => true) => achar(0, serve),
      () => deQuemANomeia?.(transacao),
    ).map(um => comoCandidato(um, valorCentavos))
    // The agenda is searched with the tolerance for the amount, then each title applies its own.
    // For a payment of 10000, a title of 10030 passes if its folgaDoTitulo is 50 but not if it is
    // 20. Requiring a difference above 0 avoids repeating the exact matches.
    const parecidos = procurar(folgaDoValor(valorCentavos), oferta => {
      const diferenca = Math.abs(oferta.valorCentavos - valorCentavos)
      return diferenca > 0 && diferenca <= oferta.folgaDoTitulo
    })
    // Sem o nome de quem recebeu, o valor de uma diária é o de muitas outras coisas: mostra-se, e nada se casa sozinho.
    const diarias = procurarNaAgenda(daFila, {
      data,
      valorCentavos,
      folga: 0,
      janelaDeDias: DIAS_PARA_SE_PAGAR,
      serve: noite => podeSerDaNoite(noite.data, data),
    }).map(um => ({ ...comoCandidato(um, valorCentavos), valorExato: false }))
    // The cut falls on the end of the list, so day rates are lost first and exact matches last.
    const perto = [...exatos, ...parecidos, ...diarias].slice(0, MAIS_CANDIDATOS)
    if (perto.length) return perto
    // Last resort, reached only when nothing closer was found: the tolerance grows with the
    // amount, and comEncargosDoAtraso decides whether late charges explain the difference.
    return procurar(valorCentavos * MAIS_ENCARGOS, ({ despesa, valorCentavos: emAberto }) =>
      comEncargosDoAtraso(despesa, emAberto, transacao),
    )
  }
}

function soDeOutraConta(titulo: Titulo, contaId: string | null | undefined): boolean {
  const baixas = baixasDoTitulo(titulo)
  // The length check matters because `every` is true for an empty list; without it, a title with
  // no recorded settlements would pass as paid from another account.
  return baixas.length > 0 && baixas.every(baixa => ehDeOutraConta(baixa, contaId))
}

function pagosSemBanco(pedido: Pedido): Oferta[] {
  const { de, ate, transacoes, contaId } = pedido
  if (!de || !ate) return []
  // Compares magnitudes only, ignoring sign and date: a title paid at 15000 is left out as soon as
  // any line is +15000 or -15000.
  const noBanco = new Set(transacoes.map(({ valorCentavos }) => Math.abs(valorCentavos)))
  return todosOsTitulos(pedido).flatMap(titulo => {
    const { lado, registro } = titulo
    const data = registro.dataPagamento?.slice(0, 10)
    // Dates are compared as year-first text, with both ends of the period included. A title that
    // already carries stamps is skipped.
    if (!data || data < de || data > ate || carimbosDoTitulo(registro).length) return []
    if (registro.status === 'Cancelada' || ehProvisaoDaFolha(registro) || ehOArquivoInteiro(registro)) return []
    const liquidoCentavos = lado === 'fatura' ? registro.retencoes?.liquidoCentavos : undefined
    // The amount actually paid comes first, then an invoice's net after withholdings, then the
    // face value: an invoice of 100000 with a net of 95000 and no paid amount is looked up as
    // 95000.
    const valorCentavos = registro.valorPagoCentavos ?? liquidoCentavos ?? registro.valorCentavos
    if (noBanco.has(valorCentavos) || soDeOutraConta(titulo, contaId)) return []
    return [{ lado, id: registro.id, descricao: descricaoDoTitulo(titulo), valorCentavos, data }]
  })
}

/**
 * Taking the first two is enough to tell one from several; none or more than one gives null.
 */
const soSeForUm: NonNullable<Pedido['semDuvida']> = (_, [um, outro]) => (um && !outro ? um : null)

export function sugerirConciliacao(pedido: Pedido): Sugestoes {
  const candidatosDe = procuradorDeCandidatos(pedido)
  const { semDuvida = soSeForUm } = pedido
  const lidas = pedido.transacoes.map(transacao => {
    const jaConciliada = pedido.fitidsUsados.has(transacao.fitid)
    // A line already reconciled gets no candidates, so it cannot compete for a title with the
    // others.
    const emAberto: EmAberto = jaConciliada ? { candidatos: [] } : candidatosDe(transacao)
    const { candidatos, divida } = emAberto
    const iguais = candidatos.filter(({ valorExato }) => valorExato)
    const certo = divida ? divida.certa : semDuvida(transacao, iguais)
    // How many lines may claim the same title before the suggestion is withdrawn from all of them.
    // Without a debt, rival exact candidates allow just 1, while a lone exact candidate sets no
    // limit.
    const vezes = divida?.vezes ?? (iguais[1] ? 1 : Infinity)
    return { ...emAberto, transacao, jaConciliada, vezes, certo: certo === candidatos[0] ? certo : null }
  })
  // Lines without a certain candidate share the null key, and the next pass relies on finding
  // their group too.
  const porTitulo = agruparPor(lidas, ({ certo }) => certo && `${certo.lado}:${certo.id}`)
  const linhas = lidas.map((lida): LinhaSugerida => {
    const { vezes, certo, ...sugerida } = lida
    const iguais = porTitulo.get(certo && `${certo.lado}:${certo.id}`)!
    // Quem paga mais vezes o mesmo do que o deve, paga também pelos outros: não se sabe qual das linhas é a dele.
    const ehDela = iguais[0] === lida && iguais.length <= vezes
    return { ...sugerida, sugestaoUnica: ehDela ? certo : null }
  })
  // The counts of suggestions and of lines without candidates cover only what is still to be
  // resolved.
  const porResolver = linhas.filter(({ jaConciliada }) => !jaConciliada)
  const semBanco = pagosSemBanco(pedido)
  return {
    linhas,
    jaConciliadas: linhas.length - porResolver.length,
    comSugestaoUnica: porResolver.filter(({ sugestaoUnica }) => sugestaoUnica).length,
    semCandidato: porResolver.filter(linha => linha.transacao.valorCentavos && !linha.candidatos.length).length,
    pagosSemBanco: semBanco,
    avisos: semBanco.length
      ? [
          `${semBanco.length} lançamento(s) marcados como pagos no período não aparecem no extrato — baixa errada ou pagamento por outra conta.`,
        ]
      : [],
  }
}
