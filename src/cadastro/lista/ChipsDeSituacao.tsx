/*
 * Draws a row of toggle buttons, one per situation, each with its count of people. The component
 * holds no state: the chosen chip and the counts arrive as props, and a click only reports the
 * next choice through aoEscolher. While the counts are still null, the buttons already work and
 * show a dash.
 */
import { juntarClasses } from '@/data/texto/basico'
import { CHIPS, type Chip, type ContagemDosChips } from './pessoasDaLista'

/**
 * The Record type makes the compiler demand an entry for each Chip, so a new chip cannot be drawn
 * without its texts.
 */
const TEXTOS_DOS_CHIPS: Record<Chip, { rotulo: string; apoio: string; alerta?: true }> = {
  Ativo: { rotulo: 'Ativos', apoio: 'trabalhando hoje' },
  Férias: { rotulo: 'Em férias', apoio: 'pela situação da ficha' },
  Afastado: { rotulo: 'Afastados', apoio: 'INSS, licença…' },
  aviso: { rotulo: 'Aviso prévio', apoio: 'com saída marcada', alerta: true },
  semRosto: { rotulo: 'Sem rosto cadastrado', apoio: 'usam ponto facial', alerta: true },
}

interface PropsDosChips {
  /** Nula enquanto as pessoas não chegam. */
  contagem: ContagemDosChips | null
  /** Quem olha não recebe os rostos cadastrados: contar zero seria mentira. */
  semRostos: boolean
  /**
   * The empty string means that no chip is chosen.
   */
  escolhido: Chip | ''
  aoEscolher: (chip: Chip | '') => void
}

export const ChipsDeSituacao = ({ contagem, semRostos, escolhido, aoEscolher }: PropsDosChips) => (
  <div className="-mx-4 flex gap-2 overflow-x-auto px-4 py-0.5 [scrollbar-width:none] sm:mx-0 sm:grid sm:grid-cols-3 sm:px-0 lg:auto-cols-auto lg:grid-flow-col lg:grid-cols-none">
    {CHIPS.filter(chip => chip !== 'semRosto' || !semRostos).map(chip => {
      const { rotulo, apoio, alerta } = TEXTOS_DOS_CHIPS[chip]
      // Clicking the pressed chip sends '' and clears the choice: with Ativo chosen, Ativo sends
      // '' while Férias sends Férias.
      const ativo = chip === escolhido
      // Undefined while contagem is null, which prints the dash; a counted 0 still prints 0. Alert
      // chips turn amber only from 1 up, since 0 is falsy.
      const quantas = contagem?.[chip]
      return (
        <button
          key={chip}
          type="button"
          aria-pressed={ativo}
          onClick={() => aoEscolher(ativo ? '' : chip)}
          className={juntarClasses(
            'flex min-w-52 sm:min-w-0 items-center gap-3 rounded-lg border bg-white px-3 py-2 text-left shadow-xs transition-colors',
            ativo
              ? 'border-marca-600 ring-1 ring-marca-600'
              : 'border-slate-200 hover:border-slate-300 hover:bg-slate-50',
          )}
        >
          <span
            className={juntarClasses(
              'min-w-8 text-xl font-semibold tabular-nums',
              alerta && quantas ? 'text-amber-800' : 'text-slate-900',
            )}
          >
            {quantas?.toLocaleString('pt-BR') ?? '–'}
          </span>
          <span className="min-w-0">
            <span className="block truncate text-sm font-medium text-slate-800">{rotulo}</span>
            <span className="block truncate text-xs text-slate-600">{apoio}</span>
          </span>
        </button>
      )
    })}
  </div>
)
