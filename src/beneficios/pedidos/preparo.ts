/*
 * Carries an order through its preparation: choosing the payment method, freezing the proposed
 * lines, adjusting one person, releasing an amount above the month's entitlement and acknowledging
 * warnings. The actions share a pattern: they check state and input, answer with a refusal if
 * something does not hold, and otherwise hand movimento a patch, the author, a reason and, where
 * lines changed, the new lines. ajustarPessoa and liberarAcimaDoDireito both go through
 * trocarLinha, which recalculates the header from the full set of lines.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { decimalDosCentavos } from '@/data/texto/dinheiro'
import type { FormaDePagamento } from '../operadoras/fornecedoras'
import { conferirDireito, type OutrosPedidos } from './direito'
import { MINIMO_DO_MOTIVO, motivoEscrito } from './estados'
import { ajustarLinha, congelarLinhas, type PedidoDeAjuste, recalcularCabecalho } from './linhas'
import { aindaSePrepara, emConferencia, movimento, type ResultadoDaTransicao, recusar } from './movimento'
import { prazosDoPedido } from './prazos'
import type {
  AcertoDaLinha,
  Autoria,
  AvisoDoPedido,
  CabecalhoDoPedido,
  CreditoDaLinha,
  LinhaDoPedido,
  LinhasDoPedido,
  PropostaDoPedido,
} from './tipos'
import { valorComprado } from './valorDaLinha'

export function escolherFormaDePagamento(
  pedido: CabecalhoDoPedido,
  { forma, creditos, config }: { forma: FormaDePagamento; creditos: (CreditoDaLinha | null)[]; config: ParametrosDoDp },
  autoria: Autoria,
): ResultadoDaTransicao {
  if (!aindaSePrepara(pedido))
    return recusar('A forma de pagamento se escolhe no rascunho ou na conferência (fora da fila de aprovação).')
  // The sending and payment dates depend on the payment method, so both change in the same
  // movement and cannot disagree.
  const datas = prazosDoPedido({ ...pedido, forma, creditos, config, naoAntesDe: pedido.avulso?.de })
  const motivo = `forma de pagamento: ${forma}`
  return movimento(pedido, 'editar-rascunho', autoria, { formaPagamento: forma, datas }, { motivo })
}

export type AcertoDe = (linha: LinhaDoPedido) => AcertoDaLinha | null

export function linhasACongelar(
  { recorte, pessoasIds }: CabecalhoDoPedido,
  { linhas }: PropostaDoPedido,
  acertoDe?: AcertoDe | null,
): LinhaDoPedido[] {
  const escolhidos = new Set(pessoasIds)
  return linhas
    .filter(({ funcionarioId }) => recorte === 'todos' || escolhidos.has(funcionarioId))
    .map(linha => (acertoDe ? { ...linha, ajuste: null, acerto: acertoDe(linha) } : linha))
}

/**
 * Asks for the version after the current one: an order at linhasVersao 3 gets 4. Freezing and line
 * changes share this, so both calculate with the order's own payment method and one-off start day.
 */
const proximaVersao = (pedido: CabecalhoDoPedido, config: ParametrosDoDp) => ({
  config,
  versao: pedido.linhasVersao + 1,
  forma: pedido.formaPagamento,
  naoAntesDe: pedido.avulso?.de,
})

export function congelarPedido(
  pedido: CabecalhoDoPedido,
  dados: { proposta: PropostaDoPedido; config: ParametrosDoDp; motivo?: string | null; acertoDe?: AcertoDe | null },
  autoria: Autoria,
): ResultadoDaTransicao {
  if (!aindaSePrepara(pedido))
    return recusar('Só se congela um rascunho — ou se refaz uma conferência fora da fila de aprovação.')
  // Redoing a conference replaces lines that were already frozen, so it needs a written reason;
  // the first freeze does not.
  const refaz = pedido.estado === 'conferencia'
  if (refaz && !motivoEscrito(dados.motivo))
    return recusar('Diga por que a conferência está sendo refeita (pelo menos 10 letras): fica na trilha.')
  const proposta = { ...dados.proposta, linhas: linhasACongelar(pedido, dados.proposta, dados.acertoDe) }
  // Checked after the filter, because a proposal can have lines while none of them belongs to the
  // chosen people.
  if (!proposta.linhas.length) return recusar('Ninguém com valor a carregar neste pedido hoje — nada para conferir.')
  const { linhas, cabecalho } = congelarLinhas(proposta, {
    pedidoId: pedido.id,
    ...proximaVersao(pedido, dados.config),
  })
  // estado comes after the spread so that it wins over the header's fields. cientes is emptied
  // because the earlier acknowledgements were given for the previous lines.
  return movimento(
    pedido,
    refaz ? 'refazer' : 'congelar',
    autoria,
    { ...cabecalho, estado: 'conferencia', congeladoEm: autoria.em, cientes: [] },
    { motivo: refaz ? dados.motivo : null, linhas },
  )
}

interface DaLinha {
  linhas: LinhasDoPedido | null
  funcionarioId: string
  config: ParametrosDoDp
}

const NAO_ESTA = 'Essa pessoa não está neste pedido.'
/**
 * Null lines and an absent person both give undefined. The callers refuse at that point, before
 * trocarLinha assumes that the lines exist.
 */
const linhaDe = ({ linhas, funcionarioId }: DaLinha) =>
  linhas?.linhas.find(linha => linha.funcionarioId === funcionarioId)

/**
 * Swaps one line, then recalculates totals and version over all of them, so header and lines stay
 * in step. Call it after linhaDe has found the person, since the assertions on guardadas depend on
 * that. Acknowledgements are dropped, as the figures behind them may have changed. The direito
 * fields enter the patch just when the recalculation returns direito, so an order without it is
 * not given an undefined one.
 */
function trocarLinha(pedido: CabecalhoDoPedido, { linhas: guardadas, config }: DaLinha, nova: LinhaDoPedido) {
  const linhas = guardadas!.linhas.map(linha => (linha.funcionarioId === nova.funcionarioId ? nova : linha))
  const { linhasVersao, totais, ajustes, acertos, direito, liberadosDireito } = recalcularCabecalho(linhas, {
    ...pedido,
    ...proximaVersao(pedido, config),
  })
  return {
    patch: { linhasVersao, totais, ajustes, acertos, cientes: [], ...(direito && { direito, liberadosDireito }) },
    linhas: { ...guardadas!, versao: linhasVersao, linhas },
  }
}

export function ajustarPessoa(
  pedido: CabecalhoDoPedido,
  dados: DaLinha & PedidoDeAjuste,
  autoria: Autoria,
): ResultadoDaTransicao {
  if (!emConferencia(pedido))
    return recusar('Ajuste só na conferência, fora da fila de aprovação (devolva para ajustar).')
  const linha = linhaDe(dados)
  if (!linha) return recusar(NAO_ESTA)
  // ajustarLinha makes its own checks, and its refusal is passed on as it stands.
  const ajustada = ajustarLinha(linha, pedido, { ...dados, ...autoria })
  if (!ajustada.ok) return ajustada
  const { patch, linhas } = trocarLinha(pedido, dados, ajustada.linha)
  // The reason shows the old line's carregarCentavos against what valorComprado gives for the
  // adjusted line.
  const [de, para] = [linha.carregarCentavos, valorComprado(ajustada.linha)].map(decimalDosCentavos)
  const motivo = `${linha.nome}: ${de} → ${para} — ${dados.justificativa.trim()}`
  return movimento(pedido, 'ajustar', autoria, patch, { motivo, linhas })
}

export const SEM_PERMISSAO_DE_LIBERAR =
  'Você não tem a permissão "Liberar compra acima do direito do mês". Para resolver: peça a quem é Administrador do sistema para liberar este caso; ou para marcar essa permissão para você (ou para o seu grupo) em Usuários & Permissões.'

export const textoDoPedidoAntigo = (nome: string, ids: readonly string[]): string =>
  `${nome} está num pedido conferido antes da régua do direito do mês (${ids.join(', ')}) — esse não se libera: a quantidade dele não é conhecida. Refaça aquele pedido, ou tire a pessoa de um dos dois.`

export function liberarAcimaDoDireito(
  pedido: CabecalhoDoPedido,
  dados: DaLinha & { podeLiberar: boolean; outros: OutrosPedidos; motivo: string },
  autoria: Autoria,
): ResultadoDaTransicao {
  const { outros } = dados
  if (!dados.podeLiberar) return recusar(SEM_PERMISSAO_DE_LIBERAR)
  if (!emConferencia(pedido))
    return recusar('A liberação se faz na conferência, fora da fila de aprovação (devolva o pedido para liberar).')
  const linha = linhaDe(dados)
  if (!linha) return recusar(NAO_ESTA)
  const { nome } = linha
  if (!linha.direito)
    return recusar(`${nome}: a linha não tem o direito do mês (conferida antes desta régua) — refaça a conferência.`)
  // If the quantity in another order is unknown, so is the month's total, and the release stops
  // before conferirDireito is called.
  if (outros.desconhecidos.length) return recusar(textoDoPedidoAntigo(nome, outros.desconhecidos))
  if (!motivoEscrito(dados.motivo))
    return recusar(
      `Escreva o motivo da liberação (pelo menos ${MINIMO_DO_MOTIVO} letras) — vai para a aprovação e para a trilha, com o seu nome.`,
    )
  const veredicto = conferirDireito(linha, pedido.beneficio, outros)
  const { totalDias, totalCentavos, direitoDias, direitoCentavos, outrosDias, outrosCentavos } = veredicto
  // Someone within the entitlement is refused, so a liberacao is recorded just for a real excess.
  if (!veredicto.passou)
    return recusar(`${nome} não passou do direito do mês (${totalDias} de ${direitoDias}) — não há o que liberar.`)

  const escrito = dados.motivo.trim()
  // Keeps the totals and limits that this release was given for. The reason is cut to 300
  // characters here, while the one passed to movimento stays whole.
  const liberacao = {
    motivo: escrito.slice(0, 300),
    ...autoria,
    totalDias,
    totalCentavos,
    direitoDias,
    direitoCentavos,
  }
  // Freezes the other orders' figures and ids as they stand now, over whatever the line held
  // before.
  const direito = {
    ...linha.direito,
    outrosDias,
    outrosCentavos,
    outros: outros.pedidos.map(({ id }) => id),
    liberacao,
  }
  const { patch, linhas } = trocarLinha(pedido, dados, { ...linha, direito })
  // Names the measure that decided: with the 'dias' rule, '25 para 22 dias'; otherwise two money
  // amounts.
  const quanto =
    veredicto.regua === 'dias'
      ? `${totalDias} para ${direitoDias} dias`
      : `${decimalDosCentavos(totalCentavos)} para ${decimalDosCentavos(direitoCentavos)}`
  return movimento(pedido, 'liberar-direito', autoria, patch, {
    motivo: `${nome}: ${quanto} de direito — ${escrito}`,
    linhas,
  })
}

export function darCiente(
  pedido: CabecalhoDoPedido,
  avisos: readonly AvisoDoPedido[],
  autoria: Autoria,
): ResultadoDaTransicao {
  if (!emConferencia(pedido)) return recusar('O "ciente" se dá na conferência, antes de mandar para a aprovação.')
  if (!avisos.length) return recusar('Não há aviso para dar ciente.')
  // Acknowledging again replaces the entry with the same chave. With a and b on record, a ciente
  // for b and c leaves a, b and c, and b carries the new text and author.
  const cientes = [
    ...pedido.cientes.filter(({ chave }) => !avisos.some(aviso => aviso.chave === chave)),
    ...avisos.map(({ chave, texto }) => ({ chave, texto, ...autoria })),
  ]
  return movimento(pedido, 'ciente', autoria, { cientes }, { motivo: `ciente de ${avisos.length} aviso(s)` })
}
