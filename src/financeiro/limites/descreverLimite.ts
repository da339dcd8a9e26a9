/*
 * Turns an evaluated limit into the Portuguese sentence shown to the user. The situation already
 * decided for the month picks one template, and when the line carries a yearly evaluation a second
 * sentence is appended after a space. Nothing is evaluated again here: amounts, percentages and
 * situations come from the line, and only wording and rounding are added.
 */
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import { type AvaliacaoDoAno, ehPercentual, type LinhaDoLimite } from './tipos'

/**
 * A missing amount prints as zero. The ceiling is formatted before the switch runs, so a line
 * without one must pass through here even though the 'sem-teto' sentences leave that amount out.
 */
const reais = (centavos: number | null) => formatarCentavos(centavos ?? 0)

function porQueVaiEstourar(linha: LinhaDoLimite): string {
  // Known bills are named before pace: 100,00 spent plus 950,00 in fixed bills gives 1.050,00
  // against a ceiling of 1.000,00, which no daily rhythm would explain. Only when the projection
  // fits does the text fall back to the day the ceiling runs out, or to the closing amount when
  // there is no such day.
  if (linha.projetadoCentavos > (linha.tetoCentavos ?? 0))
    return `com o que já está previsto para o mês (${reais(linha.previstoCentavos)} em contas fixas ainda não lançadas) chega a ${reais(linha.projetadoCentavos)}`
  return linha.estouraNoDia
    ? `no ritmo de hoje o teto acaba por volta do dia ${linha.estouraNoDia}`
    : `no ritmo do mês fecha em ${reais(linha.ritmoCentavos)}`
}

function fraseDoMes(linha: LinhaDoLimite): string {
  const { alvoNome: alvo, comprometidoCentavos, receitaCentavos } = linha
  const total = reais(linha.totalCentavos)
  const teto = reais(linha.tetoCentavos)
  const pct = percentualEmTexto(linha.pct ?? 0)
  const pedidos =
    comprometidoCentavos > 0
      ? ` (${reais(linha.realizadoCentavos)} já pagos e ${reais(comprometidoCentavos)} em ${linha.pedidos} pedido(s) de compra aprovados, que ainda não chegaram)`
      : ''
  // There is no default here, so with strict checking a new situation fails to compile until it
  // gets a sentence.
  switch (linha.situacaoDoMes) {
    case 'deficitario': {
      const nota = linha.receitaOrigem === 'contrato' ? ' (valor do contrato — a fatura ainda não saiu)' : ''
      return `${alvo} consumiu ${total}${pedidos} e a receita do mês é ${reais(receitaCentavos)}${nota}. Está saindo mais dinheiro do que entrando: ${reais(linha.totalCentavos - receitaCentavos)} a mais.`
    }
    case 'estourado':
      return `${alvo} passou do limite: ${total}${pedidos} contra um teto de ${teto} (${linha.tetoExplicado}).`
    case 'vai-estourar':
      return `${alvo} ainda está dentro (${total} de ${teto}), mas ${porQueVaiEstourar(linha)} e passa do teto. Dá para agir agora.`
    case 'atencao':
      return `${alvo} já usou ${pct} do limite do mês (${total} de ${teto})${pedidos}.`
    case 'sem-teto':
      return ehPercentual(linha)
        ? `${alvo} gastou ${total}${pedidos}, mas o teto de ${percentualEmTexto(linha.percentual ?? 0)} não tem sobre o que calcular: sem fatura neste mês nem nos três anteriores, e sem valor mensal no contrato.`
        : `${alvo} gastou ${total}${pedidos} e não tem teto definido para o mês.`
    case 'dentro':
      return `${alvo}: ${total} de ${teto} (${pct}).`
  }
}

function fraseDoAno(alvo: string, ano: AvaliacaoDoAno): string {
  const total = reais(ano.totalCentavos)
  const teto = reais(ano.tetoCentavos)
  const passado = `${Math.round(ano.fracaoDoAno * 100)}% do ano passado`
  switch (ano.situacao) {
    case 'deficitario':
      return `No ano, ${alvo} já consumiu ${total} contra ${reais(ano.receitaCentavos)} de receita — mais do que fatura.`
    case 'estourado':
      return `No ano, passou do teto: ${total} de ${teto} (${ano.tetoExplicado}).`
    case 'vai-estourar':
      return `No ano, está em ${total} de ${teto} com ${passado} — neste ritmo fecha em ${reais(ano.ritmoCentavos)} e passa do teto do ano.`
    case 'sem-teto':
      return `No ano: ${total} gastos, mas o teto do ano não tem base (${ano.tetoExplicado}).`
    // Covers 'dentro' and 'atencao' alike, since the yearly sentence does not tell them apart.
    default:
      return `No ano: ${total} de ${teto} (${percentualEmTexto(ano.pct ?? 0)} usado, ${passado}).`
  }
}

export const descreverLimite = (linha: LinhaDoLimite): string =>
  linha.anual ? `${fraseDoMes(linha)} ${fraseDoAno(linha.alvoNome, linha.anual)}` : fraseDoMes(linha)
