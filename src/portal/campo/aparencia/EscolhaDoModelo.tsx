/*
 * Draws one button per entry of the catalogue, the ready themes first and then the company's
 * models. It keeps no state: a click hands the id to the caller, and the pressed look follows when
 * the new chosen id comes back as a prop. Each sample is painted from the full theme that
 * montarTema builds, so the derived colours show there too.
 */
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { AmostraDoTema } from './AmostraDoTema'
import { catalogoDeModelos, type ModeloDeAparencia } from './aparencia'
import { montarTema } from './montarTema'
import { temaPronto } from './temasProntos'

interface Props {
  /**
   * Each base has to be the id of a ready theme, because the line under the name reads that theme
   * without a null check. normalizarAparencia keeps this rule by replacing an unknown base.
   */
  modelos: readonly ModeloDeAparencia[]
  /**
   * Adds the "padrão" badge, apart from the selection: one button can carry both.
   */
  padraoId: string
  escolhido: string
  aoEscolher: (id: string) => void
}

/** Os temas prontos e os modelos da empresa, cada um com a sua cara. */
export const EscolhaDoModelo = ({ modelos, padraoId, escolhido, aoEscolher }: Props) => (
  <fieldset className="grid gap-2 sm:grid-cols-2">
    <legend className="sr-only">Modelos de aparência</legend>
    {catalogoDeModelos({ modelos }).map(modelo => (
      <button
        key={modelo.id}
        type="button"
        aria-pressed={modelo.id === escolhido}
        onClick={() => aoEscolher(modelo.id)}
        className={juntarClasses(
          'flex min-w-0 items-start gap-3 rounded-lg border p-2.5 text-left text-sm transition-colors',
          modelo.id === escolhido ? 'border-marca-600 bg-marca-50' : 'border-slate-200 hover:bg-slate-50',
        )}
      >
        <AmostraDoTema tema={montarTema(modelo)} />
        <span className="min-w-0 flex-1">
          <span className="flex flex-wrap items-center gap-x-2 font-medium text-slate-900">
            <span className="min-w-0 break-words">{modelo.nome}</span>
            {modelo.id === padraoId && (
              <Selo tom="info" semPonto>
                padrão
              </Selo>
            )}
          </span>
          <span className="block text-slate-600">
            {temaPronto(modelo.id)?.resumo ?? `A partir do ${temaPronto(modelo.base)!.nome}.`}
          </span>
        </span>
      </button>
    ))}
  </fieldset>
)
