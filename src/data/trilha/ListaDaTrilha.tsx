/*
 * Shows the entries of the audit trail as a table or, in a narrow container, as cards.
 * ListaDaTrilha turns each entry into a line with its open state and toggle, and hands the same
 * lines to either layout, so both share one selection and the same cell components. A click goes
 * up to the row or card, changes the open id and brings out the field-by-field detail. Only the
 * list holds state; the pieces below it just render what they receive.
 */
import { type ReactNode, useId, useState } from 'react'
import { dataHoraBr } from '../calendario/textos'
import { juntarClasses } from '../texto/basico'
import { Selo } from '../ui/avisos/Selo'
import { useLarguraDoConteiner } from '../ui/graficos/useLarguraDoConteiner'
import { estilosDaTabela } from '../ui/listas/tabela'
import { acaoDaTrilha } from './acoes'
import type { EntradaDaTrilha } from './mudanca'

/**
 * Keys must match the entry's setor text exactly, accents included; a sector without a key gets
 * the neutral grey in Setor.
 */
const COR_DO_SETOR: Readonly<Record<string, string>> = {
  Eventos: 'bg-fuchsia-50 text-fuchsia-800',
  Financeiro: 'bg-emerald-50 text-emerald-800',
  RH: 'bg-sky-50 text-sky-800',
  Ponto: 'bg-cyan-50 text-cyan-800',
  Comercial: 'bg-orange-50 text-orange-800',
  Administração: 'bg-slate-200 text-slate-800',
  Patrimônio: 'bg-yellow-50 text-yellow-900',
  Operações: 'bg-violet-50 text-violet-800',
}

const Setor = ({ setor }: { setor: string }) => (
  <span
    className={juntarClasses(
      'inline-block rounded px-1.5 py-0.5 text-xs font-medium whitespace-nowrap',
      COR_DO_SETOR[setor] ?? 'bg-slate-100 text-slate-700',
    )}
  >
    {setor}
  </span>
)

const Acao = ({ acao }: { acao: string }) => {
  const { rotulo, tom } = acaoDaTrilha(acao)
  return <Selo tom={tom}>{rotulo}</Selo>
}

/**
 * The support badge needs modoSuporte to be exactly true, so a missing value shows none. An empty
 * e-mail becomes undefined, which leaves the title attribute out.
 */
const Quem = ({ entrada: { quemNome, quemEmail, modoSuporte, origem } }: { entrada: EntradaDaTrilha }) => (
  <span className="flex flex-wrap items-center gap-1.5">
    <span title={quemEmail || undefined}>{quemNome}</span>
    {modoSuporte === true && (
      <Selo tom="atencao" semPonto title="O dono do sistema fez isto dentro deste ambiente, dando suporte.">
        Suporte do dono
      </Selo>
    )}
    {origem === 'servidor' && (
      <Selo semPonto title="Registrado pelo próprio servidor, não por uma tela.">
        Feito pelo servidor
      </Selo>
    )}
  </span>
)

/**
 * The summary sentence appears only for an alteration with no field changes; otherwise the changes
 * column already tells what happened.
 */
const Registro = ({ entrada: { acao, alvo, colecao, mudancas, resumo } }: { entrada: EntradaDaTrilha }) => (
  <>
    <span className="block break-words">{alvo}</span>
    {/* Sem campos para comparar, o que a pessoa fez só está na frase. */}
    {!mudancas.length && acao === 'alteracao' && <span className="block break-words text-slate-700">{resumo}</span>}
    <span className="block text-xs text-slate-500">{colecao}</span>
  </>
)

/**
 * Limits only the names listed in the row; Detalhe shows every change.
 */
const CAMPOS_VISIVEIS = 4

/**
 * detalhe is the DOM id of the expanded block, which links the button to it through aria-controls.
 */
interface PropsDaLinha {
  entrada: EntradaDaTrilha
  aberta: boolean
  detalhe: string
}

/**
 * The button has no handler of its own and works only inside an element whose onClick toggles the
 * line. It names the detail's id only while open, because the detail isn't in the page when
 * closed.
 */
function CamposMudados({ entrada: { acao, mudancas }, aberta, detalhe }: PropsDaLinha) {
  if (!mudancas.length) return <span className="text-slate-500">{acao === 'exclusao' ? 'registro removido' : '—'}</span>
  // Six changes give 2, shown as " +2" after the first four names; four or fewer give zero or
  // less, and no suffix appears.
  const outras = mudancas.length - CAMPOS_VISIVEIS
  return (
    <>
      <span className="block break-words">
        {mudancas
          .slice(0, CAMPOS_VISIVEIS)
          .map(m => m.campo)
          .join(', ')}
        {outras > 0 && ` +${outras}`}
      </span>
      {/* O clique sobe para a linha inteira, que abre e fecha o detalhe. */}
      <button
        type="button"
        aria-expanded={aberta}
        aria-controls={aberta ? detalhe : undefined}
        className="-mx-1 rounded px-1 py-0.5 text-xs font-medium text-marca-700 hover:underline pointer-coarse:py-2"
      >
        {aberta ? 'esconder ▲' : 'ver de→para ▼'}
      </button>
    </>
  )
}

/**
 * Rows are keyed by position, so two changes with the same field name don't clash. The collection
 * and document id at the foot identify the stored record.
 */
const Detalhe = ({ entrada: { mudancas, colecao, docId } }: { entrada: EntradaDaTrilha }) => (
  <div className="flex flex-col gap-2 rounded-md border border-slate-200 bg-white p-3">
    <table className="w-full table-fixed text-left text-sm">
      <thead className="text-xs text-slate-600">
        <tr>
          {['Campo', 'Antes', 'Depois'].map(titulo => (
            <th key={titulo} scope="col" className="pr-3 pb-1 font-semibold">
              {titulo}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {mudancas.map(({ campo, antes, depois }, i) => (
          <tr key={i} className="border-t border-slate-100 align-top">
            <th scope="row" className="py-1.5 pr-3 font-medium break-words">
              {campo}
            </th>
            <td className="py-1.5 pr-3 break-words text-slate-600">{antes}</td>
            <td className="py-1.5 break-words">{depois}</td>
          </tr>
        ))}
      </tbody>
    </table>
    <p className="text-xs break-all text-slate-500">
      referência técnica: {colecao} / {docId}
    </p>
  </div>
)

/**
 * The order must follow the celula calls in Tabela, and the length sets the colSpan of the detail
 * row, so a new column needs a change in both places.
 */
const COLUNAS = ['Quando', 'Quem', 'Ação', 'Módulo', 'Registro', 'O que mudou']

/**
 * alternar is undefined for an entry with nothing to expand, and both layouts then have no click
 * to handle.
 */
interface PropsDasEntradas {
  linhas: readonly (PropsDaLinha & { alternar: (() => void) | undefined })[]
}

const Tabela = ({ linhas }: PropsDasEntradas) => (
  <div className={estilosDaTabela.caixa}>
    <table className={estilosDaTabela.tabela}>
      <thead>
        <tr>
          {COLUNAS.map(titulo => (
            <th key={titulo} scope="col" className={estilosDaTabela.th}>
              {titulo}
            </th>
          ))}
        </tr>
      </thead>
      <tbody>
        {linhas.map(({ alternar, ...linha }) => {
          // alternar is split off because the row takes the click; the rest is exactly what
          // CamposMudados needs.
          const { entrada, aberta, detalhe } = linha
          const celula = (conteudo: ReactNode, extra?: string) => (
            <td className={juntarClasses(estilosDaTabela.td, 'align-top', extra)}>{conteudo}</td>
          )
          // An entry yields one or two sibling rows, hence the array and the separate keys. The
          // detail row has no onClick, so clicking or selecting text in it doesn't close it.
          return [
            <tr
              key={entrada.id}
              onClick={alternar}
              className={alternar ? estilosDaTabela.linhaClicavel : estilosDaTabela.linha}
            >
              {celula(dataHoraBr(entrada.quando), 'whitespace-nowrap tabular-nums')}
              {celula(<Quem entrada={entrada} />)}
              {celula(<Acao acao={entrada.acao} />)}
              {celula(<Setor setor={entrada.setor} />)}
              {celula(<Registro entrada={entrada} />, 'max-w-64')}
              {celula(<CamposMudados {...linha} />, 'max-w-96')}
            </tr>,
            aberta && (
              <tr key={`${entrada.id}-detalhe`} id={detalhe} className="bg-slate-50">
                <td colSpan={COLUNAS.length} className={estilosDaTabela.td}>
                  <Detalhe entrada={entrada} />
                </td>
              </tr>
            ),
          ]
        })}
      </tbody>
    </table>
  </div>
)

/**
 * The detail sits outside the clickable div, so a click inside it leaves the card open, as in the
 * table.
 */
const Cartoes = ({ linhas }: PropsDasEntradas) => (
  <ul className="flex flex-col gap-2">
    {linhas.map(({ alternar, ...linha }) => {
      const { entrada, aberta, detalhe } = linha
      return (
        <li key={entrada.id} className="cartao flex flex-col gap-2 p-3 text-sm">
          {/* biome-ignore lint/a11y/noStaticElementInteractions: pelo teclado, quem abre é o botão de dentro. */}
          {/* biome-ignore lint/a11y/useKeyWithClickEvents: idem. */}
          <div onClick={alternar} className="flex flex-col gap-2">
            <div className="flex items-center justify-between gap-2 text-xs text-slate-600">
              <span className="tabular-nums">{dataHoraBr(entrada.quando)}</span>
              <Setor setor={entrada.setor} />
            </div>
            <div className="flex flex-wrap items-center gap-2 font-medium">
              <Quem entrada={entrada} />
              <Acao acao={entrada.acao} />
            </div>
            <div>
              <Registro entrada={entrada} />
            </div>
            <div className="text-slate-700">
              <CamposMudados {...linha} />
            </div>
          </div>
          {aberta && (
            <div id={detalhe}>
              <Detalhe entrada={entrada} />
            </div>
          )}
        </li>
      )
    })}
  </ul>
)

/** Abaixo disto as seis colunas só se leriam rolando para o lado. */
const LARGURA_DE_TABELA = 760

interface PropsDaLista {
  entradas: readonly EntradaDaTrilha[]
  /** Outra página está chegando: esta fica, esmaecida. */
  atualizando: boolean
}

/**
 * A measured width of 759 gives cards and 760 gives the table. A width of 0 also gives the table,
 * so that value isn't taken for a narrow container.
 */
export function ListaDaTrilha({ entradas, atualizando }: PropsDaLista) {
  const [caixa, largura] = useLarguraDoConteiner()
  // Holding a single id means that opening one entry closes the other. It is kept when entradas
  // changes, so an entry that leaves the page and comes back while the list is mounted is open
  // again.
  const [abertaId, setAbertaId] = useState('')
  // One id serves all lines because at most one detail is rendered at a time; allowing several
  // open would need an id for each.
  const detalhe = useId()
  const linhas = entradas.map(entrada => {
    const aberta = entrada.id === abertaId
    // Only entries with changes get a toggle. Clicking the open one clears the selection, and
    // clicking another moves it there.
    const alternar = entrada.mudancas.length ? () => setAbertaId(aberta ? '' : entrada.id) : undefined
    return { entrada, aberta, detalhe, alternar }
  })
  return (
    <div ref={caixa} aria-busy={atualizando} className="min-w-0 transition-opacity aria-busy:opacity-60">
      {largura > 0 && largura < LARGURA_DE_TABELA ? <Cartoes linhas={linhas} /> : <Tabela linhas={linhas} />}
    </div>
  )
}
