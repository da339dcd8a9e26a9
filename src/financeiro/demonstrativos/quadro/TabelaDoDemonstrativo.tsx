/*
 * Draws the demonstrativo as a table, with one row per visible line and one group of cells per
 * column, and opens the window of entries when a value is clicked. The caller decides which rows
 * are visible and which are open; the only state here is the chosen cell. That cell is looked up
 * again on each render, so the window always works on current data.
 */
import { ChevronDown, ChevronRight } from 'lucide-react'
import { Fragment, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import type { NomeNoEixo } from '../motor/colunas'
import type { LinhaAVista } from '../motor/linhas'
import type { Analises, Demonstrativo } from '../motor/tipos'
import { CelulasDaColuna, estiloDaColuna } from './CelulasDaColuna'
import { JanelaDosLancamentos } from './JanelaDosLancamentos'

interface Props {
  titulo: string
  demonstrativo: Demonstrativo
  /**
   * Already flattened, in display order; a row under a closed one is not expected here.
   */
  linhas: readonly LinhaAVista[]
  mostrar: Analises
  nomeDe: NomeNoEixo
  estaAberta: (linha: LinhaAVista, nivel: number) => boolean
  alternar: (linha: LinhaAVista) => void
}

/**
 * Each type sets a background, even plain white, because the first column inherits it.
 */
const ESTILO_DA_LINHA: Record<LinhaAVista['tipo'], string> = {
  total: 'bg-slate-50 font-semibold text-slate-900',
  grupo: 'bg-white font-semibold text-slate-900',
  saldo: 'bg-white font-semibold text-slate-900',
  subgrupo: 'bg-white text-slate-800',
  categoria: 'bg-white text-slate-700',
  informativo: 'bg-white text-slate-600',
  indicador: 'bg-white text-slate-600 italic',
}

/**
 * From the sm breakpoint up this column stays put while the others scroll sideways beneath it. It
 * needs the row's solid background through bg-inherit, or the values passing below would show
 * through the names.
 */
const PRIMEIRA_COLUNA =
  'min-w-44 bg-inherit px-3 py-1.5 text-left align-top [font-weight:inherit] sm:sticky sm:left-0 sm:min-w-80'
const RECUO_EM_REM = 1

export function TabelaDoDemonstrativo({ titulo, demonstrativo, linhas, mostrar, nomeDe, estaAberta, alternar }: Props) {
  // The order matters: celulas of every row is read by the position of the column, so the two
  // lists must have the same length and order.
  const { colunas } = demonstrativo
  // Pelos ids: a janela acompanha o que se lançar com ela aberta.
  const [escolhida, escolher] = useState<{ linha: string; coluna: string }>()
  // Searched among the visible rows only. If the chosen row disappears, for instance because a
  // filter changed, the window closes without an error; the choice is kept, so the window returns
  // if the row does.
  const linhaEscolhida = linhas.find(({ id }) => id === escolhida?.linha)
  // Gives -1 when nothing is chosen or the column no longer exists, and the window is then not
  // drawn. The test has to be >= 0, since 0 is the first column.
  const colunaEscolhida = colunas.findIndex(({ id }) => id === escolhida?.coluna)
  return (
    <div className="cartao overflow-x-auto p-0">
      <table aria-label={titulo} className="w-full text-sm">
        <thead>
          <tr className="bg-slate-50 text-xs font-medium text-slate-600">
            <th className={PRIMEIRA_COLUNA}>Conta (R$)</th>
            {colunas.map(coluna => (
              <Fragment key={coluna.id}>
                {[coluna.rotulo, ...(mostrar.orcado ? ['Orçado', 'Desvio'] : [])].map((rotulo, i) => (
                  <th key={i} className={juntarClasses(estiloDaColuna(coluna), i > 0 && 'font-normal')}>
                    {rotulo}
                  </th>
                ))}
              </Fragment>
            ))}
          </tr>
        </thead>
        <tbody>
          {linhas.map(linha => (
            <tr key={linha.id} className={juntarClasses('border-t border-slate-100', ESTILO_DA_LINHA[linha.tipo])}>
              <th scope="row" className={PRIMEIRA_COLUNA}>
                <NomeDaLinha linha={linha} aberta={estaAberta(linha, linha.nivel)} alternar={() => alternar(linha)} />
              </th>
              {colunas.map((coluna, i) => (
                <CelulasDaColuna
                  key={coluna.id}
                  linha={linha}
                  coluna={coluna}
                  mostrar={mostrar}
                  celula={linha.celulas[i]!}
                  aoAbrir={() => escolher({ linha: linha.id, coluna: coluna.id })}
                />
              ))}
            </tr>
          ))}
        </tbody>
      </table>
      {linhaEscolhida && colunaEscolhida >= 0 && (
        <JanelaDosLancamentos
          demonstrativo={demonstrativo}
          linha={linhaEscolhida}
          coluna={colunaEscolhida}
          nomeDe={nomeDe}
          aoFechar={() => escolher(undefined)}
        />
      )}
    </div>
  )
}

/**
 * Rows with children become a button that opens and closes them; the rest are a plain block, for
 * which aberta has no effect.
 */
function NomeDaLinha({ linha, aberta, alternar }: { linha: LinhaAVista; aberta: boolean; alternar: () => void }) {
  const Seta = aberta ? ChevronDown : ChevronRight
  // Shared by the button and the plain block so that both start at the same indentation. A row at
  // nivel 2 is pushed in by 2rem.
  const estilo = {
    className: 'flex items-start gap-1.5 text-left',
    style: { paddingLeft: `${linha.nivel * RECUO_EM_REM}rem` },
  }
  const nome = (
    <span>
      <span className="font-normal text-slate-500">{linha.codigo}</span> {linha.nome}
    </span>
  )
  // Without children, an empty space of 3.5 units, 14 pixels at the usual font size, takes the
  // place of the 14-pixel arrow, so names at the same level line up.
  return linha.filhos.length ? (
    <button type="button" aria-expanded={aberta} onClick={alternar} {...estilo}>
      <Seta size={14} aria-hidden className="mt-[3px] shrink-0 text-slate-500" />
      {nome}
    </button>
  ) : (
    <div {...estilo}>
      <span className="w-3.5 shrink-0" />
      {nome}
    </div>
  )
}
