/*
 * Draws the two strips of controls for the people list: the situation chips with their counts, and
 * the bar that selects everyone, picks the sort column and switches between cards and lines. Both
 * are fully controlled: the current chip, order and layout arrive as props, and a click only
 * reports the next value to the parent. Nothing here filters or sorts the people.
 */
import { ArrowDown, ArrowUp, ChevronsUpDown, LayoutGrid, Rows3 } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { type ColunaDaLista, type OrdemDaLista, proximaOrdem } from './filtrarPessoas'
import { CHIPS, type Chip, type ContagemDosChips } from './pessoasDaLista'

/**
 * Being a Record over Chip, it stops compiling if a chip is added without its texts. Chips without
 * alerta keep the neutral number colour whatever their count.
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
  escolhido: Chip | ''
  /**
   * Gets the empty string when the chip already chosen is clicked again, which clears the choice.
   */
  aoEscolher: (chip: Chip | '') => void
}

/**
 * Chips follow the order of CHIPS, and semRosto is left out altogether when semRostos is true.
 */
export const ChipsDeSituacao = ({ contagem, semRostos, escolhido, aoEscolher }: PropsDosChips) => (
  <div className="-mx-4 flex gap-2 overflow-x-auto px-4 py-0.5 [scrollbar-width:none] sm:mx-0 sm:grid sm:grid-cols-3 sm:px-0 lg:auto-cols-auto lg:grid-flow-col lg:grid-cols-none">
    {CHIPS.filter(chip => chip !== 'semRosto' || !semRostos).map(chip => {
      const { rotulo, apoio, alerta } = TEXTOS_DOS_CHIPS[chip]
      const ativo = chip === escolhido
      // Undefined while contagem is null, which shows a dash instead of a number. A real zero is
      // shown as 0, but it is falsy in the colour test below, so an alert chip turns amber only
      // from 1 up.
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

const COLUNAS: readonly { coluna: ColunaDaLista; rotulo: string }[] = [
  { coluna: 'nome', rotulo: 'Nome' },
  { coluna: 'cargo', rotulo: 'Cargo' },
  { coluna: 'lotacao', rotulo: 'Lotação' },
  { coluna: 'admissao', rotulo: 'Admissão' },
]
/**
 * Keyed by the values of direcao, the same words the sort button reads out to screen readers.
 */
const ICONE_DA_ORDEM = { crescente: ArrowUp, decrescente: ArrowDown }

/**
 * These two values are also the keys of the options given to Segmentos below, so a new layout
 * needs an entry there too.
 */
export type Disposicao = 'cartoes' | 'linhas'

interface PropsDoCabecalho {
  /** Nula para quem não escolhe muitas fichas. */
  selecao: { todas: boolean; algumas: boolean; alternar: () => void } | null
  ordem: OrdemDaLista
  aoOrdenar: (ordem: OrdemDaLista) => void
  disposicao: Disposicao
  aoDispor: (disposicao: Disposicao) => void
}

export const CabecalhoDaLista = ({ selecao, ordem, aoOrdenar, disposicao, aoDispor }: PropsDoCabecalho) => (
  <div className="flex flex-wrap items-center gap-x-4 gap-y-2 border-b border-slate-200 pb-2 text-sm">
    {selecao && (
      <label className="flex cursor-pointer items-center gap-2 py-1.5 pl-3.5 font-medium text-slate-700">
        <input
          type="checkbox"
          ref={caixa => {
            // The half-checked state exists only as a DOM property, not as an HTML attribute, so
            // it has to be set through the ref. The ref function is new on each render, so React
            // runs it again and the state follows the selection; on detach it is called with null,
            // hence the guard. With 3 of 12 marked the box shows a dash, and with all 12 a plain
            // tick.
            if (caixa) caixa.indeterminate = selecao.algumas && !selecao.todas
          }}
          checked={selecao.todas}
          onChange={selecao.alternar}
          className="size-4 accent-marca-600"
        />
        Marcar todos
      </label>
    )}
    <div className="flex items-center gap-x-1 max-sm:order-last max-sm:w-full max-sm:justify-between">
      {COLUNAS.map(({ coluna, rotulo }) => {
        // Set for the sorted column alone; the others stay undefined, which gives them the neutral
        // double arrow, aria-pressed false and no spoken direction. What a click does next, on the
        // same column or another, is decided by proximaOrdem from the current order.
        const direcao = ordem.coluna === coluna ? ordem.direcao : undefined
        const Icone = direcao ? ICONE_DA_ORDEM[direcao] : ChevronsUpDown
        return (
          <button
            key={coluna}
            type="button"
            title={`Ordenar por ${rotulo.toLowerCase()}`}
            aria-pressed={!!direcao}
            onClick={() => aoOrdenar(proximaOrdem(ordem, coluna))}
            className="alvo inline-flex items-center gap-1 rounded-md px-2 max-sm:px-1 font-medium text-slate-700 hover:bg-slate-100"
          >
            {rotulo}
            <Icone aria-hidden size={13} className={direcao ? 'text-marca-700' : 'text-slate-300'} />
            {direcao && <span className="sr-only">, em ordem {direcao}</span>}
          </button>
        )
      })}
    </div>
    <div className="ml-auto">
      <Segmentos
        rotulo="Como mostrar"
        valor={disposicao}
        aoMudar={aoDispor}
        opcoes={{
          cartoes: { rotulo: <LayoutGrid aria-label="Cartões" size={16} />, titulo: 'Cartões' },
          linhas: { rotulo: <Rows3 aria-label="Linhas" size={16} />, titulo: 'Linhas' },
        }}
      />
    </div>
  </div>
)
