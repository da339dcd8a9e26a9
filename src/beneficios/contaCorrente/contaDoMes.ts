/*
 * Compares, for one person and month, what was bought in each account with what was actually used,
 * and produces the figures together with the sentences that explain them. contaDoMesDaPessoa runs
 * contaDaChave for each bought account; that takes the use from the transport or meal results,
 * corrects it for purchases by other companies, and subtracts the purchase. Amounts are kept per
 * post until the end, so the total and its split come from the same numbers. Transport used
 * without a matching purchase gets no account and becomes a separate warning.
 */
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import { valemTodosOMesmo } from '../pedidos/valorDaLinha'
import { nomeDoSistema } from '../transporte/cartoes'
import type { AbatidoNoMes } from './acertosDosPedidos'
import type { CompradoNoutras } from './comprado'
import type { RealizadoDoMes } from './realizado'
import { negarPorPosto, noPosto, somarPorPosto, totalDosPostos } from './somas'
import { fraseDaDiferenca, rotuloDaCompetencia } from './textos'
import type { CompradoDaConta, ContaDoMes, MesDaPessoaNaConta } from './tipos'

interface MesAConferir {
  funcionarioId: string
  nome: string
  previsto: ReadonlyMap<string, CompradoDaConta>
  realizado: RealizadoDoMes
  nomeDoPosto: (postoId: string) => string
  /**
   * What the following order already took back for this month, by account key.
   */
  abatido?: ReadonlyMap<string, AbatidoNoMes> | null
  noutras?: (comprado: CompradoDaConta) => CompradoNoutras | null
}

function fraseDoComprado(comprado: CompradoDaConta, { nomeDoPosto }: MesAConferir): string {
  const { pelaEscala, beneficio, dias, valorDiaCentavos, centavos, postoId } = comprado
  const pedidos = comprado.pedidos.join(', ')
  const onde = pelaEscala
    ? `Comprado FORA do sistema — considerado pela escala (o que o pedido ${pedidos} abateu usou este número)`
    : `Comprado no pedido (${pedidos})`
  // The multiplication is shown only when valemTodosOMesmo accepts these numbers; with days of
  // different values, days times price would not give the printed total.
  const iguais = valemTodosOMesmo({ dias, valorDiaCentavos, carregarCentavos: centavos })
  const vezes = valorDiaCentavos && iguais ? ` × ${formatarCentavos(valorDiaCentavos)}` : ''
  const lotacao = postoId ? ` (lotação: ${nomeDoPosto(postoId)})` : ''
  return `${onde}: ${dias} ${beneficio === 'VT' ? 'dia(s)' : 'vale(s)'}${vezes} = ${formatarCentavos(centavos)}${lotacao}.`
}

function usoDaConta({ beneficio, operadora }: CompradoDaConta, { realizado, nomeDoPosto }: MesAConferir) {
  if (beneficio === 'VT') {
    // A card with no use in the month falls back to zeros and an empty split, so the whole
    // purchase shows up as unused.
    const { centavos = 0, dias = 0, porPosto = {} } = realizado.vt.porCartao.get(operadora ?? '') ?? {}
    const postos = Object.entries(porPosto).map(([id, valor]) => `${nomeDoPosto(id)} ${formatarCentavos(valor)}`)
    const noCartao = `No cartão ${nomeDoSistema(operadora)}: ${dias} dia(s) = ${formatarCentavos(centavos)}${postos.length > 1 ? ` (${postos.join('; ')})` : ''}.`
    // Transport carries no employee discount in this account, unlike the meal branch below.
    return { dias, porPosto, desconto: 0, frases: [...realizado.vt.frases, noCartao] }
  }
  const vale = beneficio === 'VR' ? realizado.vr : realizado.va
  const { explicacaoVR, explicacaoVA, extrasNaoContados: folgas } = realizado.dias
  // VA uses its own explanation of the days when there is one and otherwise shares the text of VR.
  const osDias = (beneficio === 'VA' && explicacaoVA) || explicacaoVR
  return {
    dias: vale.vales,
    porPosto: vale.porPosto,
    desconto: vale.descontoCentavos - vale.descontoNaFolhaCentavos,
    frases: [`Realizado: ${osDias}${folgas ? ` (+ ${folgas} folga(s) trabalhada(s))` : ''}.`, ...vale.explicacao],
  }
}

/** Do que a pessoa usou, a parte que esta empresa comprou, e a diferença se é ela que responde. */
function usoDaEmpresa(comprado: CompradoDaConta, mes: MesAConferir): ReturnType<typeof usoDaConta> {
  const noutras = mes.noutras?.(comprado)
  // Another company answers for the month, so the use is set equal to the purchase and the
  // difference here comes to zero.
  if (noutras?.contaEm)
    return {
      dias: comprado.dias,
      porPosto: noPosto(comprado.postoId, comprado.centavos),
      desconto: 0,
      frases: [`${noutras.contaEm} também comprou este mês, e mais: a diferença conta-se lá.`],
    }
  // The use is the person's whole month, whoever paid for it. If 50000 was used, another company
  // bought 20000 and this one 30000, taking off the 20000 leaves 30000 and a difference of zero.
  const uso = usoDaConta(comprado, mes)
  if (!noutras) return uso
  return {
    ...uso,
    porPosto: somarPorPosto(uso.porPosto, noPosto(comprado.postoId, -noutras.centavos)),
    frases: [...uso.frases, `Menos ${formatarCentavos(noutras.centavos)}, que outra empresa comprou para este mês.`],
  }
}

function fraseDoMesParado(semPonto: boolean, abatido: number): string {
  const [causa, ate] = semPonto
    ? ['Sem batida no mês', 'com o ponto conferido']
    : ['Sem escala nem dias por mês para contar', 'com a lotação corrigida']
  return abatido
    ? `${causa}: a conta NÃO mudou além do que o pedido seguinte já abateu (${comSinal(abatido)}) — o resto espera a apuração ser refeita ${ate}.`
    : `${causa}: a conta NÃO mudou (diferença zero até a apuração ser refeita ${ate}).`
}

function contaDaChave(comprado: CompradoDaConta, mes: MesAConferir): { conta: ContaDoMes; frases: string[] } {
  const { semPonto, competencia, dias } = mes.realizado
  const uso = usoDaEmpresa(comprado, mes)
  const compradoPorPosto = noPosto(comprado.postoId, comprado.centavos)
  // Não saber como foi o mês não é prova de que a pessoa não trabalhou.
  const parado = semPonto || dias.origem === 'nenhuma'
  const adiantado = mes.abatido?.get(comprado.chave)
  // Only a negative abatement is kept: a positive or missing one becomes 0, so a month without
  // data cannot create credit.
  const abatido = Math.min(0, adiantado?.centavos ?? 0)
  // For a stopped month the use is taken as the purchase plus what was already abated. Bought
  // 40000 with -4000 abated gives 36000 realized and a difference of -4000, which matches what the
  // following order took; without it, that money would be missing from the account.
  const realizadoPorPosto = parado
    ? somarPorPosto(compradoPorPosto, noPosto(adiantado?.postoId, abatido))
    : uso.porPosto
  const realizadoCentavos = totalDosPostos(realizadoPorPosto)
  // Positive means the person used more than was bought, negative that credit was left over.
  const diferencaCentavos = realizadoCentavos - comprado.centavos
  // A stopped month has no reliable use, so no employee discount is derived from it.
  const desconto = parado ? 0 : uso.desconto
  const frases = [fraseDoComprado(comprado, mes), ...uso.frases]
  if (parado) frases.push(fraseDoMesParado(semPonto, abatido))
  frases.push(fraseDaDiferenca(diferencaCentavos))
  if (desconto)
    frases.push(
      `Desconto do empregado sobre o que passou da escala: ${formatarCentavos(desconto)} — a folha de ${rotuloDaCompetencia(competencia)} NÃO o fez; ele acompanha o crédito e entra na folha do mês em que o acerto for carregado (quem sair antes não paga desconto de vale que não recebeu).`,
    )
  // The optional fields at the end are added only when they apply, so an ordinary account does not
  // carry them. diasRealizados still comes from uso when the month is stopped, even though the
  // money does not.
  const conta: ContaDoMes = {
    previstoCentavos: comprado.centavos,
    diasPrevistos: comprado.dias,
    valorDiaCentavos: comprado.valorDiaCentavos,
    realizadoCentavos,
    diasRealizados: uso.dias,
    diferencaCentavos,
    realizadoPorPosto,
    diferencaPorPosto: somarPorPosto(realizadoPorPosto, negarPorPosto(compradoPorPosto)),
    ...(semPonto && { semPonto }),
    ...(desconto !== 0 && { descontoDiferencaCentavos: desconto }),
    ...(comprado.pelaEscala && { pelaEscala: true }),
  }
  return { conta, frases }
}

/**
 * Warns about transport use that no account can absorb. If no transport was bought at all, it
 * returns an empty list, including for use without a card.
 */
function vtSemConta({ previsto, realizado: { vt } }: MesAConferir): string[] {
  const comprados = [...previsto.values()].filter(({ beneficio }) => beneficio === 'VT')
  if (!comprados.length) return []
  // Keeps the cards with a positive amount that match none of the bought operators; matching cards
  // are already handled by their own accounts.
  const frases = [...vt.porCartao]
    .filter(([cartao, { centavos }]) => centavos > 0 && !comprados.some(({ operadora }) => operadora === cartao))
    .map(
      ([cartao, { centavos, dias }]) =>
        `${formatarCentavos(centavos)} de vale-transporte no cartão ${nomeDoSistema(cartao)} (${dias} dia(s)) sem compra desse cartão no mês — a conta corrente não tem de onde acertar (a parte desse cartão não estava em pedido que paga). Confira o cartão na ficha.`,
    )
  if (vt.semCartaoCentavos > 0)
    frases.push(
      `${formatarCentavos(vt.semCartaoCentavos)} de vale-transporte sem cartão definido (a ficha não diz em que cartão carregar) — fora da conta corrente.`,
    )
  return frases
}

export function contaDoMesDaPessoa(mes: MesAConferir): MesDaPessoaNaConta {
  const { funcionarioId, nome, previsto, realizado } = mes
  // Each account is calculated once, and its figures and sentences are then split into two objects
  // that share the same keys.
  const contas = [...previsto].map(([chave, comprado]) => ({ chave, ...contaDaChave(comprado, mes) }))
  return {
    funcionarioId,
    nome,
    foraDaConta: vtSemConta(mes),
    avisos: realizado.avisos,
    contas: Object.fromEntries(contas.map(({ chave, conta }) => [chave, conta])),
    porQue: Object.fromEntries(contas.map(({ chave, frases }) => [chave, frases])),
  }
}
