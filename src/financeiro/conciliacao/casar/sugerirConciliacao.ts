import type { Dia } from '@/data/calendario/dias'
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
  /** Se a linha traz o documento de outra pessoa do cadastro, e não o do dono do título. */
  ehDeOutro?: (transacao: TransacaoDoExtrato, oferta: Oferta) => boolean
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
    const procurar = (folga: number, serve: (oferta: OfertaDoDia) => boolean) =>
      procurarNaAgenda(agenda, { data, valorCentavos, janelaDeDias, folga, serve }).map(um =>
        comoCandidato(um, valorCentavos),
      )
    const iguais = procurar(0, oferta => ehOSaldoDaLinha(oferta, valorCentavos))
    // Muitos clientes pagam o mesmo no mesmo dia: o título de quem o banco nomeia não fica atrás dos outros, nem de fora.
    const nomeados = iguais[1] && deQuemANomeia?.(transacao)
    const dele = nomeados?.size
      ? procurar(0, oferta => nomeados.has(oferta.id) && ehOSaldoDaLinha(oferta, valorCentavos))
      : []
    const exatos = [...dele, ...iguais.filter(um => !dele.some(({ id }) => id === um.id))]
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

export function sugerirConciliacao(pedido: Pedido): Sugestoes {
  const candidatosDe = procuradorDeCandidatos(pedido)
  const tomados = new Set<string>()
  const linhas = pedido.transacoes.map((transacao): LinhaSugerida => {
    const jaConciliada = pedido.fitidsUsados.has(transacao.fitid)
    const candidatos = jaConciliada ? [] : candidatosDe(transacao)
    const [primeiro] = candidatos
    const [igual, outro] = candidatos.filter(um => um.valorExato && !pedido.ehDeOutro?.(transacao, um))
    const chave = igual && igual === primeiro && !outro && `${igual.lado}:${igual.id}`
    const unica = !!chave && !tomados.has(chave)
    if (chave) tomados.add(chave)
    return { transacao, candidatos, sugestaoUnica: unica ? primeiro! : null, jaConciliada }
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
