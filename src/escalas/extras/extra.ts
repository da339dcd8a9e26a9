/*
 * Holds the rules and wording that the payment question and the printed list share about an extra:
 * whether it still pays the day, what to check first, how a list adds up and in which order it is
 * shown. Most of it hangs on pagaODia, which leaves cancelled extras out of warnings and sums. The
 * functions here only compute; storing the result is up to the caller.
 */
import { diaBr } from '@/data/calendario/textos'
import { compararTexto } from '@/data/texto/basico'
import type { Tom } from '@/data/ui/avisos/Selo'
import type { Extra, SituacaoDoExtra, VinculoDoTurno } from '../tipos'
import { centavosValidos } from './valorDoExtra'

export const AVISO_CLT_COMO_DIARIA =
  'Funcionário CLT pago como diária. Pagar empregado por fora da folha, pelo mesmo empregador, é o que uma reclamação trabalhista procura (CLT art. 9º). A empresa decidiu lançar assim; o risco fica registrado.'

const AVISO_CONFIRMADO_TARDE = 'A confirmação chegou depois do turno: confira se a pessoa veio.'

const AVISO_NAO_APARECEU = 'Não apareceu: confira se a pessoa veio.'

const AVISO_FORA_DO_POSTO = 'Já tinha saído do posto: confira se a pessoa veio.'

export const LIMITE_DO_ENVIO = 400

export const SITUACOES_DO_EXTRA: Readonly<Record<SituacaoDoExtra, { rotulo: string; tom: Tom }>> = {
  a_pagar: { rotulo: 'A pagar', tom: 'info' },
  sem_valor: { rotulo: 'Sem valor na tabela', tom: 'atencao' },
  enviado: { rotulo: 'Enviado para pagamento', tom: 'ok' },
  cancelado: { rotulo: 'Cancelado', tom: 'neutro' },
}

/**
 * sem_valor is pending too, though extraSelecionavel won't let it be sent until it has a value and
 * becomes a_pagar.
 */
export const SITUACOES_PENDENTES: readonly SituacaoDoExtra[] = ['a_pagar', 'sem_valor']

/** Só a diária diz que um dia se paga por fora da folha: a que ainda não tem valor, e a que já foi para pagamento, também. */
export const pagaODia = ({ status }: Pick<Extra, 'status'>): boolean => status !== 'cancelado'

/** O que quem paga tem de conferir antes; vazio quando não há nada. */
export function porConferir(extra: Extra): string {
  if (!pagaODia(extra)) return ''
  // Only one warning is given, the strongest first: having left the post hides a no-show, and a
  // no-show hides a late confirmation.
  if (extra.foraDoPosto) return AVISO_FORA_DO_POSTO
  return (extra.naoApareceu && AVISO_NAO_APARECEU) || (extra.confirmadoTarde ? AVISO_CONFIRMADO_TARDE : '')
}

export const VINCULOS_DO_EXTRA: Readonly<Record<VinculoDoTurno, string>> = {
  freelancer: 'Freelancer',
  clt: 'CLT (diária)',
}

/**
 * The fallback covers a stored status outside the known four: it is shown raw instead of breaking
 * the screen.
 */
export const situacaoDoExtra = ({ status }: Extra) => SITUACOES_DO_EXTRA[status] ?? { rotulo: status, tom: 'neutro' }

/** Quem o enviou ou por que foi cancelado. */
export const detalheDaSituacao = ({ status, enviadoPor, enviadoEm, motivoDoCancelamento }: Extra): string =>
  status === 'cancelado'
    ? (motivoDoCancelamento ?? '')
    : enviadoPor
      ? `por ${enviadoPor.nome} em ${diaBr(enviadoEm)}`
      : ''

/**
 * An invalid value becomes an empty list, which flatMap drops, and the difference in length counts
 * those without value. With 18750 and 0 to pay and a cancelled 900, the result is centavos 18750,
 * comValor 1 and semValor 1.
 */
export function somarExtras(extras: readonly Extra[]): { centavos: number; comValor: number; semValor: number } {
  const valendo = extras.filter(pagaODia)
  const valores = valendo.flatMap(({ valorCentavos }) => centavosValidos(valorCentavos) ?? [])
  return {
    centavos: valores.reduce((soma, valor) => soma + valor, 0),
    comValor: valores.length,
    semValor: valendo.length - valores.length,
  }
}

export const extraSelecionavel = ({ status, valorCentavos }: Extra): boolean =>
  status === 'a_pagar' && centavosValidos(valorCentavos) !== null

/**
 * Only uid and nome are picked, so nothing else from the session user is stored in the extra. The
 * instant is written in UTC.
 */
export const marcarComoEnviado = ({ uid, nome }: { uid: string; nome: string }, agora: Date) =>
  ({ status: 'enviado', enviadoEm: agora.toISOString(), enviadoPor: { uid, nome } }) satisfies Partial<Extra>

/**
 * toSorted returns a new list, so the caller's stays as it was. Days are written year first, so
 * comparing them as text follows the calendar.
 */
export const extrasEmOrdem = (extras: readonly Extra[]): Extra[] =>
  extras.toSorted(
    (a, b) =>
      compararTexto(a.data, b.data) ||
      compararTexto(a.postoNome, b.postoNome) ||
      compararTexto(a.funcionarioNome, b.funcionarioNome),
  )
