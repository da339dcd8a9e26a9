/*
 * Shows the reading preferences as switches. The values live in the provider: a tap sends the
 * opposite of the current value to mudarPrefs, which merges it into the rest and stores the
 * result, and the new context value redraws the switch.
 */
import { juntarClasses } from '@/data/texto/basico'
import { SecaoDoPortal } from './blocos/kit'
import { usePortal } from './contexto'
import type { PreferenciasDoPortal } from './preferencias'

/**
 * The order here is the order on screen. Each qual must be a boolean key of the preferences, since
 * it feeds aria-checked and is negated on tap.
 */
const OPCOES: readonly { qual: keyof PreferenciasDoPortal; nome: string; apoio: string }[] = [
  { qual: 'letraMaior', nome: 'Letra maior', apoio: 'Aumenta tudo no portal' },
  { qual: 'maisContraste', nome: 'Mais contraste', apoio: 'Texto e bordas mais escuros' },
  { qual: 'esconderValores', nome: 'Esconder valores', apoio: 'Os valores aparecem como R$ ••••' },
]

export function PreferenciasDeLeitura() {
  // A change carries just one key, such as { letraMaior: true }, so the other preferences keep
  // their values. The larger letter is applied by the provider on the root element, and the
  // contrast by the shell on the body.
  const { prefs, mudarPrefs } = usePortal()
  return (
    <SecaoDoPortal titulo="Como você prefere ler">
      <div className="divide-y divide-slate-200 overflow-hidden rounded-xl border border-slate-200 bg-white shadow-xs">
        {OPCOES.map(({ qual, nome, apoio }) => (
          <button
            key={qual}
            type="button"
            role="switch"
            aria-checked={prefs[qual]}
            onClick={() => mudarPrefs({ [qual]: !prefs[qual] })}
            className="flex min-h-[3.75rem] w-full items-center gap-3 px-4 py-2.5 text-left text-base hover:bg-slate-50 focus-visible:-outline-offset-2"
          >
            <span className="min-w-0 flex-1">
              <span className="block text-slate-900">{nome}</span>
              <span className="block text-sm text-slate-600">{apoio}</span>
            </span>
            <span
              aria-hidden
              className={juntarClasses(
                'flex h-7 w-12 shrink-0 items-center rounded-full p-1 transition-colors forced-color-adjust-none',
                prefs[qual] ? 'bg-marca-600' : 'bg-slate-400',
              )}
            >
              <span
                className={juntarClasses(
                  'size-5 rounded-full bg-white shadow transition-transform',
                  prefs[qual] && 'translate-x-5',
                )}
              />
            </span>
          </button>
        ))}
      </div>
    </SecaoDoPortal>
  )
}
