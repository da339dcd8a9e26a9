import type { ParametrosDoDp } from '@/cadastro/parametros'
import { type Dia, ehDiaIso, mesAnterior } from '@/data/calendario/dias'
import { ultimoDiaUtilAte } from '@/data/calendario/diasUteis'
import { diaBr } from '@/data/calendario/textos'
import type { ParcelaDoDecimo } from '@/folha/decimo/decimoFechado'
import { diaDePagamentoDoDecimo } from '@/folha/parametros/diasDePagamento'

/** Em janeiro é ainda o do ano passado que se fecha, confere e entrega: o novo só se começa a pagar em fevereiro. */
export const anoDoDecimoEmCurso = (hoje: Dia): number => Number(mesAnterior(hoje.slice(0, 7)).slice(0, 4))

/** O pagamento que cai em dia não útil se antecipa, nunca se adia. */
export function prazosDoDecimo(ano: number) {
  const primeiraAteISO = `${ano}-11-30`
  const segundaAteISO = `${ano}-12-20`
  const primeiraPagarAteISO = ultimoDiaUtilAte(primeiraAteISO)
  const segundaPagarAteISO = ultimoDiaUtilAte(segundaAteISO)
  const antecipa = (qual: string, prazo: Dia, pagar: Dia) =>
    prazo === pagar ? [] : [`${diaBr(prazo)} não é dia útil: pague a ${qual} até ${diaBr(pagar)}`]
  const antecipadas = [
    ...antecipa('1ª', primeiraAteISO, primeiraPagarAteISO),
    ...antecipa('2ª', segundaAteISO, segundaPagarAteISO),
  ].join('; ')
  const aviso = [
    '1ª parcela até 30/11 e 2ª até 20/12 (Lei 4.749, art. 1º e 2º).',
    antecipadas &&
      `${antecipadas} — a lei não traz regra para dia não útil, e o sistema antecipa para não atrasar (a confirmar com o contador).`,
    'O atraso é infração administrativa e gera multa por empregado.',
  ]
    .filter(Boolean)
    .join(' ')
  return { primeiraAteISO, segundaAteISO, primeiraPagarAteISO, segundaPagarAteISO, aviso }
}

const DE_COSTUME = { primeira: '11-27', anual: '12-18' }

/** O dia que a empresa marcou nos parâmetros, ou o de costume. */
export const diaSugeridoDoDecimo = (
  config: Partial<ParametrosDoDp>,
  empresaId: string,
  ano: number,
  parcela: ParcelaDoDecimo,
): Dia =>
  diaDePagamentoDoDecimo(config, empresaId, ano, parcela === 'anual' ? 'segunda' : parcela) ??
  ultimoDiaUtilAte(`${ano}-${DE_COSTUME[parcela]}`)

/** Avisa, e nunca impede de fechar. */
export function avisoDaDataDoDecimo(ano: number, parcela: ParcelaDoDecimo, pagamentoEm: Dia): string | null {
  if (!ehDiaIso(pagamentoEm)) return null
  const dia = diaBr(pagamentoEm)
  if (parcela === 'primeira') {
    if (pagamentoEm < `${ano}-02-01`)
      return `A 1ª parcela se paga entre fevereiro e novembro; ${dia} é antes de fevereiro.`
    return pagamentoEm > `${ano}-11-30` ? `A 1ª parcela vence em 30/11/${ano}; ${dia} está fora do prazo.` : null
  }
  if (pagamentoEm > `${ano}-12-20`) return `A 2ª parcela vence em 20/12/${ano}; ${dia} está fora do prazo.`
  return pagamentoEm < `${ano}-12-01`
    ? `A 2ª parcela se paga em dezembro; ${dia} é antes de dezembro (o pagamento integral antes de dezembro é ADIANTAMENTO — feche como 1ª parcela).`
    : null
}
