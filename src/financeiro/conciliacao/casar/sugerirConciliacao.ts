import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { faturaCancelada, faturaPaga } from '@/data/empresa/faturas'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { saldoSePagoEm } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura } from '@/faturamento/tipos'
import {
  DIAS_PARA_SE_PAGAR,
  ehDiariaPorPagar,
  foiODinheiroQueVoltou,
  podeSerDaNoite,
} from '@/noites/livros/diariasPorPagar'
import { ehProvisaoDaFolha } from '../../custoDaFolha/categorias'
import { type Despesa, vencimentoDaDespesa } from '../../despesa'
import { saldoAPagar } from '../../saldoDaDespesa'
import { nomeAparece } from '../linhas/memo'
import {
  type Agenda,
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
import { pixPelaPessoa } from './pixDaPessoa'
import { ehOArquivoInteiro } from './pixDasRemessas'
import type { DeQuemANomeia, LadoDoTitulo, Titulo, Titulos, TransacaoDoExtrato } from './tipos'
import {
  baixasDoTitulo,
  comASuaColecao,
  comEncargosDoAtraso,
  descricaoDoTitulo,
  distanciaEmDias,
  ehDosEventos,
  folgaDoTitulo,
  folgaDoValor,
  JANELA_DE_DIAS,
  LADO_DA_COLECAO,
  MAIS_ENCARGOS,
  reteveComoNaNota,
} from './titulo'

export interface LinhaSugerida {
  transacao: TransacaoDoExtrato
  candidatos: Candidato[]
  sugestaoUnica: Candidato | null
  jaConciliada: boolean
}

export interface Sugestoes {
  linhas: LinhaSugerida[]
  jaConciliadas: number
  comSugestaoUnica: number
  semCandidato: number
  pagosSemBanco: Oferta[]
  avisos: string[]
}

type LinhaSemNome = Pick<TransacaoDoExtrato, 'data' | 'valorCentavos' | 'memo'>

interface Pedido extends Titulos {
  transacoes: readonly TransacaoDoExtrato[]
  fitidsUsados: ReadonlySet<string>
  contaId?: string | null
  de?: Dia | null
  ate?: Dia | null
  janelaDeDias?: number
  deQuemANomeia?: DeQuemANomeia
  /** Dos títulos do valor exato de uma linha, o que ela paga sem ninguém olhar; sem isto, só o que é o único. */
  semDuvida?: (transacao: TransacaoDoExtrato, iguais: readonly Candidato[]) => Candidato | null
}

/** A fatura cuja retenção muda com o dia do pagamento entra com os dois saldos; cada linha escolhe um. */
type OfertaDoDia = Oferta & {
  saldos?: { pelaNota: number; noDia: number }
  folgaDoTitulo?: number
  despesa?: Despesa
}

function ofertasDaFatura(fatura: Fatura, dia: Dia): OfertaDoDia[] {
  const pelaNota = saldoDaFatura(fatura)
  const noDia = saldoSePagoEm(fatura, dia)
  const descricao = descricaoDoTitulo('fatura', fatura)
  const oferta = {
    lado: 'fatura',
    id: fatura.id,
    data: fatura.dataVencimento!.slice(0, 10),
    folgaDoTitulo: folgaDoTitulo('fatura', fatura),
    doEvento: ehDosEventos(fatura),
  } as const
  if (pelaNota === noDia) return [{ ...oferta, descricao, valorCentavos: pelaNota }]
  const saldos = { pelaNota, noDia }
  return [
    { ...oferta, saldos, descricao, valorCentavos: pelaNota },
    { ...oferta, saldos, descricao: `${descricao} — retenção pela lei do pagamento`, valorCentavos: noDia },
  ]
}

function ofertaDaDespesa(despesa: Despesa): OfertaDoDia[] {
  const data = vencimentoDaDespesa(despesa)?.slice(0, 10)
  if (!data || ehProvisaoDaFolha(despesa)) return []
  const descricao = descricaoDoTitulo('despesa', despesa)
  // Campo a campo: feitas com `...`, as ofertas leem-se seis vezes mais devagar, e são milhares por linha.
  return [
    {
      lado: 'despesa',
      id: despesa.id,
      descricao,
      valorCentavos: saldoAPagar(despesa),
      data,
      doEvento: ehDosEventos(despesa),
      folgaDoTitulo: folgaDoTitulo('despesa', despesa),
      despesa,
    },
  ]
}

const temValor = ({ valorCentavos }: Oferta) => valorCentavos > 0

const ehOSaldoDaLinha = ({ saldos, valorCentavos, folgaDoTitulo = Infinity }: OfertaDoDia, daLinha: number) =>
  Math.abs(valorCentavos - daLinha) <= folgaDoTitulo &&
  (!saldos || valorCentavos === (reteveComoNaNota(saldos, daLinha) ? saldos.pelaNota : saldos.noDia))

/** Prepara os títulos em aberto uma vez, e devolve quem acha os de cada linha. */
export function procuradorDeCandidatos({
  faturas,
  despesas,
  janelaDeDias = JANELA_DE_DIAS,
  deQuemANomeia,
}: Titulos & Pick<Pedido, 'janelaDeDias' | 'deQuemANomeia'>) {
  const ofertasAPagar = despesas.flatMap(ofertaDaDespesa).filter(temValor)
  const daFila = montarAgenda(ofertasAPagar.filter(ehDiariaPorPagar))
  const aPagar = montarAgenda(ofertasAPagar.filter(um => !ehDiariaPorPagar(um)))
  const daPessoa = pixPelaPessoa(ofertasAPagar, despesas)
  const abertas = faturas.filter(fatura => fatura.dataVencimento && !faturaCancelada(fatura) && !faturaPaga(fatura))
  const aReceber = new Map<Dia, Agenda<OfertaDoDia>>()
  const aReceberEm = (dia: Dia) => {
    if (!aReceber.has(dia)) {
      const perto = abertas.filter(({ dataVencimento }) => distanciaEmDias(dataVencimento!, dia) <= janelaDeDias)
      aReceber.set(dia, montarAgenda(perto.flatMap(fatura => ofertasDaFatura(fatura, dia)).filter(temValor)))
    }
    return aReceber.get(dia)!
  }
  return (transacao: LinhaSemNome): Candidato[] => {
    const { data, memo, valorCentavos: comSinal } = transacao
    if (!comSinal) return []
    const valorCentavos = Math.abs(comSinal)
    const dela = daPessoa(transacao)
    if (dela.length) {
      // Quem trabalha nos eventos também pode ter outra coisa a receber, do mesmo valor.
      const outrasContas = procurarNaAgenda(aPagar, {
        data,
        valorCentavos,
        janelaDeDias,
        folga: 0,
        serve: ({ id, despesa }) =>
          nomeAparece(despesa?.fornecedorNome ?? '', memo) && !dela.some(({ oferta }) => oferta.id === id),
      })
      return [...dela, ...outrasContas].slice(0, MAIS_CANDIDATOS).map(um => {
        const candidato = comoCandidato(um, comSinal)
        const voltou = foiODinheiroQueVoltou(um.oferta.despesa!, data)
        return voltou ? { ...candidato, valorExato: false } : candidato
      })
    }
    const agenda = comSinal > 0 ? aReceberEm(data) : aPagar
    const achar = (folga: number, serve: (oferta: OfertaDoDia) => boolean) =>
      procurarNaAgenda(agenda, { data, valorCentavos, janelaDeDias, folga, serve })
    const procurar = (...como: Parameters<typeof achar>) => achar(...como).map(um => comoCandidato(um, valorCentavos))
    const exatos = comOsNomeadosPrimeiro<OfertaDoDia>(
      (serve = () => true) => achar(0, oferta => serve(oferta) && ehOSaldoDaLinha(oferta, valorCentavos)),
      () => deQuemANomeia?.(transacao),
    ).map(um => comoCandidato(um, valorCentavos))
    const parecidos = procurar(
      folgaDoValor(valorCentavos),
      oferta => oferta.valorCentavos !== valorCentavos && ehOSaldoDaLinha(oferta, valorCentavos),
    )
    // Sem o nome de quem recebeu, o valor de uma diária é o de muitas outras coisas: mostra-se, e nada se casa sozinho.
    const diarias = procurarNaAgenda(comSinal < 0 ? daFila : new Map<number, OfertaDoDia[]>(), {
      data,
      valorCentavos,
      folga: 0,
      janelaDeDias: DIAS_PARA_SE_PAGAR,
      serve: noite => podeSerDaNoite(noite.data, data),
    }).map(um => ({ ...comoCandidato(um, valorCentavos), valorExato: false }))
    const perto = [...exatos, ...parecidos, ...diarias].slice(0, MAIS_CANDIDATOS)
    if (perto.length || comSinal > 0) return perto
    return procurar(
      valorCentavos * MAIS_ENCARGOS,
      ({ despesa, valorCentavos: emAberto }) => !!despesa && comEncargosDoAtraso(despesa, emAberto, transacao),
    )
  }
}

function soDeOutraConta(lado: LadoDoTitulo, titulo: Titulo, contaId: string | null | undefined): boolean {
  const baixas = baixasDoTitulo(lado, titulo)
  return baixas.length > 0 && baixas.every(baixa => ehDeOutraConta(baixa, contaId))
}

function pagosSemBanco(pedido: Pedido): Oferta[] {
  const { de, ate, transacoes, contaId } = pedido
  if (!de || !ate) return []
  const noBanco = new Set(transacoes.map(({ valorCentavos }) => Math.abs(valorCentavos)))
  return comASuaColecao(pedido).flatMap(([colecao, titulo]) => {
    const lado = LADO_DA_COLECAO[colecao]
    const data = titulo.dataPagamento?.slice(0, 10)
    if (!data || data < de || data > ate || carimbosDoTitulo(titulo).length) return []
    if (titulo.status === 'Cancelada' || ehProvisaoDaFolha(titulo) || ehOArquivoInteiro(titulo)) return []
    const valorCentavos =
      titulo.valorPagoCentavos ?? (titulo as Fatura).retencoes?.liquidoCentavos ?? titulo.valorCentavos
    if (noBanco.has(valorCentavos) || soDeOutraConta(lado, titulo, contaId)) return []
    return [{ lado, id: titulo.id, descricao: descricaoDoTitulo(lado, titulo), valorCentavos, data }]
  })
}

const soSeForUm: NonNullable<Pedido['semDuvida']> = (_, [um, outro]) => (um && !outro ? um : null)

export function sugerirConciliacao(pedido: Pedido): Sugestoes {
  const candidatosDe = procuradorDeCandidatos(pedido)
  const { semDuvida = soSeForUm } = pedido
  const lidas = pedido.transacoes.map(transacao => {
    const jaConciliada = pedido.fitidsUsados.has(transacao.fitid)
    const candidatos = jaConciliada ? [] : candidatosDe(transacao)
    const iguais = candidatos.filter(({ valorExato }) => valorExato)
    const certo = semDuvida(transacao, iguais)
    return {
      transacao,
      candidatos,
      jaConciliada,
      entreVarios: !!iguais[1],
      certo: certo === candidatos[0] ? certo : null,
    }
  })
  const porTitulo = agruparPor(lidas, ({ certo }) => certo && `${certo.lado}:${certo.id}`)
  const linhas = lidas.map((lida): LinhaSugerida => {
    const { transacao, candidatos, jaConciliada, entreVarios, certo } = lida
    const [primeira, outra] = porTitulo.get(certo && `${certo.lado}:${certo.id}`)!
    // Quem paga várias vezes o mesmo, e só deve um, paga também pelos outros: não se sabe qual das linhas é a dele.
    const ehDela = primeira === lida && !(entreVarios && outra)
    return { transacao, candidatos, sugestaoUnica: ehDela ? certo : null, jaConciliada }
  })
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
