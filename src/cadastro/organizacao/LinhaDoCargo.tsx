/*
 * Draws one editable row for a job position: a card in narrow containers, a table line in wide
 * ones. The row holds no state of its own; each field reports its change to the parent by id, and
 * the new cargo comes back through the props. Salary and wage floor cells give way to a dash when
 * the reader has no access to salaries, and the floor cell can open the PDF it came from.
 */
import { FileText, Trash2 } from 'lucide-react'
import { memo, type ReactNode } from 'react'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { juntarClasses } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { pisosDoCargo } from '../cargos/salariosDosCargos'
import type { Cargo } from '../tipos'
import { CampoDaCbo } from './CampoDaCbo'
import type { LinhaDeCargo } from './edicaoDosCargos'
import type { OcupacaoParaBuscar } from './ocupacoesParaBuscar'
import { situacaoDoPiso, textoDoPiso } from './situacaoDoPiso'
import type { TabelaOficialCarregada } from './useTabelaOficial'

/**
 * Eight tracks, in the order the row renders its cells: name, CBO, base salary, floor, union
 * category, the two checkboxes and the remove button. Adding or moving a cell means changing this
 * too. The checkbox wrapper becomes display: contents when wide, so its three children take a
 * track each.
 */
export const COLUNAS_DOS_CARGOS =
  '@4xl:grid @4xl:grid-cols-[minmax(9rem,2fr)_minmax(7.5rem,1.2fr)_8rem_9rem_minmax(7.5rem,1.2fr)_3rem_3rem_2.25rem] @4xl:items-start @4xl:gap-x-3'

/**
 * The category field points to this id through its list attribute, so suggestions show only if the
 * page has a datalist with it.
 */
export const LISTA_DE_CATEGORIAS = 'categorias-sindicais'

interface PropsDaCelula {
  nome: string
  className?: string
  children: ReactNode
}

/** Em coluna, o nome do campo está no alto da tabela; em cartão, em cima de cada um. */
const Celula = ({ nome, className, children }: PropsDaCelula) => (
  <div className={juntarClasses('min-w-0', className)}>
    <span aria-hidden className="mb-1 block text-xs font-medium text-slate-600 @4xl:hidden">
      {nome}
    </span>
    {children}
  </div>
)

interface PropsDaMarca {
  rotulo: string
  marcado: boolean
  aoMudar: (marcado: boolean) => void
}

/**
 * The label text is hidden only visually in the wide layout, so screen readers still announce what
 * the checkbox is.
 */
const Marca = ({ rotulo, marcado, aoMudar }: PropsDaMarca) => (
  <label className="alvo flex items-center gap-2 text-sm text-slate-700 @4xl:justify-center">
    <input
      type="checkbox"
      checked={marcado}
      onChange={evento => aoMudar(evento.target.checked)}
      className="size-4 accent-marca-600"
    />
    <span className="@4xl:sr-only">{rotulo}</span>
  </label>
)

/**
 * The dash alone would not tell why there is no value, so the reason is required and goes in the
 * title.
 */
const SemValor = ({ porQue }: { porQue: string }) => (
  <p title={porQue} className="alvo flex items-center text-sm text-slate-500">
    —
  </p>
)
const NAO_VISIVEL = <SemValor porQue="O seu acesso não inclui salários" />

interface PropsDoPiso {
  cargo: Cargo
  /** Nulas enquanto não se leram. */
  convencoes: readonly ConvencaoDaBiblioteca[] | null
  verPdf: (url: string) => void
}

/**
 * Compares the position with the floors found for it in the agreements. Null agreements stop here,
 * because judging before they are read would claim there is no floor; an empty list does go on to
 * the comparison.
 */
function PisoDaConvencao({ cargo, convencoes, verPdf }: PropsDoPiso) {
  if (!convencoes) return <SemValor porQue="As convenções ainda não foram lidas" />
  const { texto, dica, tom, arquivo } = textoDoPiso(cargo, situacaoDoPiso(cargo, pisosDoCargo(cargo, convencoes)))
  const selo = (
    <Selo tom={tom} title={dica} discreto={tom === 'neutro'} semPonto={tom === 'neutro'}>
      <span className="tabular-nums">{texto}</span>
    </Selo>
  )
  // Without a file there is nothing to open, so the badge is plain content instead of a button.
  if (!arquivo) return <div className="alvo flex items-center">{selo}</div>
  return (
    <button
      type="button"
      title={dica}
      onClick={() => verPdf(arquivo)}
      className="alvo flex max-w-full items-center gap-1 rounded-md text-slate-500 hover:text-slate-800"
    >
      {selo}
      <FileText aria-hidden size={14} className="shrink-0" />
    </button>
  )
}

interface Props {
  linha: LinhaDeCargo
  convencoes: PropsDoPiso['convencoes']
  tabela: TabelaOficialCarregada | null
  ocupacoes: readonly OcupacaoParaBuscar[]
  /** Falso para quem não recebe quanto cada cargo paga. */
  comSalarios: boolean
  podeGravar: boolean
  /**
   * Receives only the field that changed, such as { cbo }, so the parent has to merge it into the
   * position rather than replace it.
   */
  mudar: (id: string, mudanca: Partial<Cargo>) => void
  remover: (id: string) => void
  verPdf: (url: string) => void
}

/**
 * Memoized so that typing in one row need not redraw the others. That holds only while the parent
 * passes the same mudar, remover and verPdf functions and the same lists between renders; passing
 * the id back lets one function serve all rows.
 */
export const LinhaDoCargo = memo(function LinhaDoCargo({
  linha: { id, cargo, guardado },
  convencoes,
  tabela,
  ocupacoes,
  comSalarios,
  podeGravar,
  mudar,
  remover,
  verPdf,
}: Props) {
  // Labels use the saved name, so renaming Porteiro does not change "Salário base de Porteiro" at
  // each keystroke. A new row has no saved name and follows what is typed.
  const nome = guardado?.nome ?? cargo.nome
  // Only an explicit false makes it inactive; a position without the field counts as active. The
  // quota checkbox reads contaNaCota the same way.
  const inativo = cargo.ativo === false
  return (
    <fieldset
      disabled={!podeGravar}
      aria-label={nome}
      className={juntarClasses(
        'grid min-w-0 grid-cols-2 gap-x-3 gap-y-2.5 rounded-lg border border-slate-200 p-3 @4xl:rounded-none @4xl:border-0 @4xl:border-b @4xl:border-slate-100 @4xl:px-0 @4xl:pt-2 @4xl:pb-1',
        COLUNAS_DOS_CARGOS,
        inativo && 'bg-slate-50 @4xl:bg-transparent',
      )}
    >
      <Celula nome="Cargo" className="col-span-2 @4xl:col-span-1">
        <CampoTexto
          aria-label={`Nome do cargo ${nome}`}
          value={cargo.nome}
          maxLength={100}
          aoMudar={nome => mudar(id, { nome })}
          className={juntarClasses('font-medium', inativo && 'text-slate-500')}
        />
      </Celula>
      <Celula nome="CBO">
        <CampoDaCbo
          rotulo={`CBO de ${nome}`}
          valor={cargo.cbo}
          aoMudar={cbo => mudar(id, { cbo })}
          tabela={tabela}
          ocupacoes={ocupacoes}
        />
      </Celula>
      <Celula nome="Salário base">
        {comSalarios ? (
          <CampoDinheiro
            aria-label={`Salário base de ${nome}`}
            valueCents={cargo.salarioBaseCentavos}
            aoMudar={salarioBaseCentavos => mudar(id, { salarioBaseCentavos })}
          />
        ) : (
          NAO_VISIVEL
        )}
      </Celula>
      <Celula nome="Piso da convenção">
        {comSalarios ? <PisoDaConvencao cargo={cargo} convencoes={convencoes} verPdf={verPdf} /> : NAO_VISIVEL}
      </Celula>
      <Celula nome="Categoria sindical">
        <CampoTexto
          aria-label={`Categoria sindical de ${nome}`}
          list={LISTA_DE_CATEGORIAS}
          value={cargo.categoriaSindical ?? ''}
          maxLength={80}
          placeholder="Nenhuma"
          aoMudar={categoriaSindical => mudar(id, { categoriaSindical })}
        />
      </Celula>
      <div className="col-span-2 flex items-center justify-between @4xl:contents">
        <Marca
          rotulo="Conta na cota"
          marcado={cargo.contaNaCota !== false}
          aoMudar={contaNaCota => mudar(id, { contaNaCota })}
        />
        <Marca rotulo="Ativo" marcado={!inativo} aoMudar={ativo => mudar(id, { ativo })} />
        <BotaoIcone title={`Tirar o cargo ${nome}`} onClick={() => remover(id)}>
          <Trash2 aria-hidden size={16} />
        </BotaoIcone>
      </div>
    </fieldset>
  )
})
