/*
 * Splits one bank line among several chosen titles and works out what to change in each, without
 * saving anything itself. The split comes first; each share is then checked, stamped and turned
 * into a patch against the title as it stands in the request. The outcome is all or nothing: one
 * refusal drops the patches already built. Money left over becomes a separate receipt only when
 * the request asks for credit.
 */
import type { Dia } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { carimbar, novoCarimbo, temCarimboDaLinha } from './carimbos'
import type { TituloParaCombinar } from './combinacoes'
import { limparMemo } from './linha'
import { type Alocacao, type DestinoDaSobra, type Reparticao, repartirLancamento } from './repartirLancamento'
import type { ColecaoDoTitulo, Titulo, TransacaoDoExtrato } from './tipos'
import { colecaoDoTitulo, ehDosEventos, type MudancaDoTitulo, recusaDoTitulo, registrarBaixa } from './titulo'

interface Pedido {
  titulos: readonly Titulo[]
  transacao: TransacaoDoExtrato
  escolhidos: readonly TituloParaCombinar[]
  destinoDaSobra?: DestinoDaSobra | null
  contaBancariaId?: string | null
  por?: string
}

interface EscritaDoConjunto {
  colecao: ColecaoDoTitulo
  id: string
  descricao: string
  patch: MudancaDoTitulo
  quitou: boolean
  saldoDepois: number
  valorCentavos: number
  encargosCentavos: number
}

/**
 * With a refusal, the writes are empty and there is no separate receipt, but the split is still
 * returned so the caller can show it.
 */
interface BaixaDoConjunto {
  avaliacao: Reparticao
  escritas: EscritaDoConjunto[]
  /** O que o cliente pagou a mais, e vira um recebimento à parte. */
  avulso: { clienteId: string; descricao: string; valorCentavos: number; data: Dia } | null
  recusa: string | null
  avisos: string[]
}

const viraRecebimento = ({ sobraCentavos }: Reparticao, { destinoDaSobra }: Pedido) =>
  sobraCentavos > 0 && destinoDaSobra === 'credito'

/**
 * Returns a string when the share is refused and an object when it is accepted; the caller tells
 * them apart by that type alone.
 */
function baixarParte(pedido: Pedido, avaliacao: Reparticao, { titulo: escolhido, ...parte }: Alocacao) {
  const { transacao, contaBancariaId = null, por } = pedido
  const { lado, id, descricao, agrupamentoId, pelaNota } = escolhido
  const { valorCentavos, encargosCentavos } = parte
  const titulo = pedido.titulos.find(um => um.lado === lado && um.registro.id === id)
  if (!titulo) return `Não achei a ${lado} ${descricao}.`
  if (temCarimboDaLinha(titulo.registro, transacao, contaBancariaId))
    return `O título ${descricao} já está casado com esta linha.`
  // The leftover receipt counts as one more title: two shares plus a credited leftover give 3.
  // Charges go in with a minus sign, so 50 cents of interest are stored as -50, the same sign the
  // one-to-one match uses for money above the balance.
  const rateio = {
    titulos: avaliacao.alocacoes.length + Number(viraRecebimento(avaliacao, pedido)),
    totalCentavos: avaliacao.lancamentoCentavos,
    parteCentavos: valorCentavos,
    ...(encargosCentavos && { ajusteCentavos: -encargosCentavos }),
  }
  const { campos, aviso, recusa } = carimbar(
    titulo.registro,
    { ...novoCarimbo(titulo.registro, transacao, contaBancariaId), rateio },
    descricao,
  )
  // The title's own refusal comes before the stamp's, so that is the message shown when both
  // object.
  const impedimento = recusaDoTitulo(titulo, descricao) ?? recusa
  if (impedimento) return impedimento
  const baixa = {
    em: transacao.data,
    valorCentavos,
    encargosCentavos,
    contaBancariaId,
    ...(por && { por }),
    ...(agrupamentoId && { agrupamentoId }),
  }
  const { patch, ...saldo } = registrarBaixa(titulo, baixa, pelaNota)
  const colecao = colecaoDoTitulo(titulo)
  // The stamp fields are spread after the patch and win if both set the same field.
  const escrita = { colecao, id, descricao, patch: { ...patch, ...campos }, ...saldo, valorCentavos, encargosCentavos }
  return { escrita, aviso }
}

/** Aqui não há desconto: o título que o dinheiro não alcança fica aberto pelo resto. */
export function baixaDoConjunto(pedido: Pedido): BaixaDoConjunto {
  const { transacao, titulos } = pedido
  const avaliacao = repartirLancamento({ ...pedido, lancamentoCentavos: transacao.valorCentavos })
  const recusar = (recusa: string) => ({ avaliacao, escritas: [], avulso: null, recusa, avisos: [] })
  if (avaliacao.recusa) return recusar(avaliacao.recusa)

  const baixa: BaixaDoConjunto = { avaliacao, escritas: [], avulso: null, recusa: null, avisos: [] }
  // Stops at the first refusal, and the shares before it are discarded too.
  for (const alocacao of avaliacao.alocacoes) {
    const feita = baixarParte(pedido, avaliacao, alocacao)
    if (typeof feita === 'string') return recusar(feita)
    baixa.escritas.push(feita.escrita)
    if (feita.aviso) baixa.avisos.push(feita.aviso)
  }
  if (!viraRecebimento(avaliacao, pedido)) return baixa

  // The leftover is credited to the customer of the first title written, even when the others
  // belong to someone else.
  const primeiro = titulos.find(({ registro }) => registro.id === baixa.escritas[0]!.id)
  // A casa de um evento não é um cliente dos contratos.
  const clienteId = primeiro?.lado === 'fatura' && !ehDosEventos(primeiro.registro) && primeiro.registro.clienteId
  if (!clienteId)
    return recusar(
      'Não consegui identificar o cliente desta sobra — lance o recebimento avulso pela própria linha do extrato.',
    )
  const origem = `Sobra do recebimento de ${formatarCentavos(avaliacao.lancamentoCentavos)}`
  // An empty memo is filtered out, so the description does not end in a loose dash.
  const descricao = [origem, limparMemo(transacao.memo)].filter(Boolean).join(' — ')
  return { ...baixa, avulso: { clienteId, descricao, valorCentavos: avaliacao.sobraCentavos, data: transacao.data } }
}
