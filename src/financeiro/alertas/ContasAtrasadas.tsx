/*
 * Draws the list of accounts whose statement is late, and holds the small rules the reminder
 * window and the strip share with it: what counts as serious, how the last check is worded and
 * where reconciliation lives. Keeping them together makes an account look equally serious wherever
 * it appears.
 */
import { juntarClasses } from '@/data/texto/basico'
import type { FrescorDoExtrato } from '../conciliacao/extratos/frescorDoExtrato'

/**
 * Serves as link target and as the prefix that tells whether the user is already there, so
 * changing the route means changing it here.
 */
export const ENDERECO_DA_CONCILIACAO = '/app/conciliacao'

/**
 * Tests for the one mild level, so any other level, including one added later, is treated as
 * serious.
 */
export const ehGrave = ({ nivel }: FrescorDoExtrato): boolean => nivel !== 'atencao'

/**
 * The leading space is part of the result, as the text is glued right after another sentence. It
 * is empty when nobody is recorded, and also when the bank was never imported, even if a name is
 * present.
 */
export const ultimaConferencia = ({ conciliadoPor, nuncaImportado }: FrescorDoExtrato): string =>
  conciliadoPor && !nuncaImportado ? ` Última conferência: ${conciliadoPor}.` : ''

/**
 * `contaId` is the React key, so an account may appear only once in the list. An empty list gives
 * an empty `ul`; the settings page adds its own sentence for that case.
 */
export const ContasAtrasadas = ({ lista }: { lista: readonly FrescorDoExtrato[] }) => (
  <ul className="flex flex-col gap-2 text-sm text-slate-700">
    {lista.map(conta => (
      <li key={conta.contaId} className="flex gap-2">
        <span
          aria-hidden
          className={juntarClasses(
            'mt-1.5 size-2 shrink-0 rounded-full',
            ehGrave(conta) ? 'bg-red-600' : 'bg-amber-500',
          )}
        />
        <span>
          {conta.texto}
          <span className="text-slate-600">{ultimaConferencia(conta)}</span>
        </span>
      </li>
    ))}
  </ul>
)
