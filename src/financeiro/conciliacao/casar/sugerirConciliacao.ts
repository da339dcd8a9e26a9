import type { Dia } from '@/data/calendario/dias'
import { saldoDaFatura } from '@/faturamento/fatura/dinheiroDaFatura'
import { saldoSePagoEm } from '@/faturamento/retencoes/retencoesNaBaixa'
import type { Fatura } from '@/faturamento/tipos'
import { ehProvisaoDaFolha } from '../../custoDaFolha/categorias'
import { type Despesa, vencimentoDaDespesa } from '../../despesa'
import { saldoAPagar } from '../../saldoDaDespesa'
import {
  type Agenda,
  type Candidato,
  MAIS_CANDIDATOS,
  montarAgenda,
  type Oferta,
  procurarNaAgenda,
} from './agendaDeTitulos'
import { carimbosDoTitulo } from './carimbos'
import { pixPelaPessoa } from './pixDaPessoa'
import { ehOArquivoInteiro } from './pixDasRemessas'
import type { Titulos, TransacaoDoExtrato } from './tipos'
import {
  comASuaColecao,
  descricaoDoTitulo,
  distanciaEmDias,
  folgaDoTitulo,
  folgaDoValor,
  JANELA_DE_DIAS,
  LADO_DA_COLECAO,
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

interface Pedido extends Titulos {
  transacoes: readonly TransacaoDoExtrato[]
  fitidsUsados: ReadonlySet<string>
  de?: Dia | null
  ate?: Dia | null
  janelaDeDias?: number
}

/** A fatura cuja retenção muda com o dia do pagamento entra com os dois saldos; cada linha escolhe um. */
type OfertaDoDia = Oferta & { saldos?: { pelaNota: number; noDia: number }; folgaDoTitulo?: number }

function ofertasDaFatura(fatura: Fatura, dia: Dia): OfertaDoDia[] {
  const pelaNota = saldoDaFatura(fatura)
  const noDia = saldoSePagoEm(fatura, dia)
  const descricao = descricaoDoTitulo('fatura', fatura)
  const oferta = {
    lado: 'fatura',
    id: fatura.id,
    data: fatura.dataVencimento!.slice(0, 10),
    folgaDoTitulo: folgaDoTitulo('fatura', fatura),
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
  const folga = folgaDoTitulo('despesa', despesa)
  return [
    { lado: 'despesa', id: despesa.id, descricao, valorCentavos: saldoAPagar(despesa), data, folgaDoTitulo: folga },
  ]
}

const temValor = ({ valorCentavos }: Oferta) => valorCentavos > 0

const ehOSaldoDaLinha = ({ saldos, valorCentavos, folgaDoTitulo = Infinity }: OfertaDoDia, daLinha: number) =>
  Math.abs(valorCentavos - daLinha) <= folgaDoTitulo &&
  (!saldos || valorCentavos === (reteveComoNaNota(saldos, daLinha) ? saldos.pelaNota : saldos.noDia))

function procuradorDeCandidatos({ faturas, despesas, janelaDeDias = JANELA_DE_DIAS }: Pedido) {
  const ofertasAPagar = despesas.flatMap(ofertaDaDespesa).filter(temValor)
  const aPagar = montarAgenda(ofertasAPagar)
  const daPessoa = pixPelaPessoa(ofertasAPagar, despesas)
  const abertas = faturas.filter(fatura => fatura.dataVencimento && saldoDaFatura(fatura) > 0)
  const aReceber = new Map<Dia, Agenda<OfertaDoDia>>()
  const aReceberEm = (dia: Dia) => {
    if (!aReceber.has(dia)) {
      const perto = abertas.filter(({ dataVencimento }) => distanciaEmDias(dataVencimento!, dia) <= janelaDeDias)
      aReceber.set(dia, montarAgenda(perto.flatMap(fatura => ofertasDaFatura(fatura, dia)).filter(temValor)))
    }
    return aReceber.get(dia)!
  }
  return (transacao: TransacaoDoExtrato): Candidato[] => {
    const { data, valorCentavos: comSinal } = transacao
    if (!comSinal) return []
    const dela = daPessoa(transacao)
    if (dela.length) return dela.slice(0, MAIS_CANDIDATOS)
    const agenda = comSinal > 0 ? aReceberEm(data) : aPagar
    const valorCentavos = Math.abs(comSinal)
    const procurar = (folga: number) =>
      procurarNaAgenda<OfertaDoDia>(agenda, {
        data,
        valorCentavos,
        janelaDeDias,
        folga,
        serve: oferta => ehOSaldoDaLinha(oferta, valorCentavos) && !folga === (oferta.valorCentavos === valorCentavos),
      })
    return [...procurar(0), ...procurar(folgaDoValor(valorCentavos))].slice(0, MAIS_CANDIDATOS)
  }
}

function pagosSemBanco(pedido: Pedido): Oferta[] {
  const { de, ate, transacoes } = pedido
  if (!de || !ate) return []
  const noBanco = new Set(transacoes.map(({ valorCentavos }) => Math.abs(valorCentavos)))
  return comASuaColecao(pedido).flatMap(([colecao, titulo]) => {
    const lado = LADO_DA_COLECAO[colecao]
    const data = titulo.dataPagamento?.slice(0, 10)
    if (!data || data < de || data > ate || carimbosDoTitulo(titulo).length) return []
    if (titulo.status === 'Cancelada' || ehProvisaoDaFolha(titulo) || ehOArquivoInteiro(titulo)) return []
    const valorCentavos =
      titulo.valorPagoCentavos ?? (titulo as Fatura).retencoes?.liquidoCentavos ?? titulo.valorCentavos
    if (noBanco.has(valorCentavos)) return []
    return [{ lado, id: titulo.id, descricao: descricaoDoTitulo(lado, titulo), valorCentavos, data }]
  })
}

export function sugerirConciliacao(pedido: Pedido): Sugestoes {
  const candidatosDe = procuradorDeCandidatos(pedido)
  const tomados = new Set<string>()
  const linhas = pedido.transacoes.map((transacao): LinhaSugerida => {
    const jaConciliada = pedido.fitidsUsados.has(transacao.fitid)
    const candidatos = jaConciliada ? [] : candidatosDe(transacao)
    const [primeiro, segundo] = candidatos
    const chave = primeiro?.valorExato && !segundo?.valorExato && `${primeiro.lado}:${primeiro.id}`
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
