/*
 * Draws one row per spreadsheet column, with its heading, some sample values and a select for the
 * field it feeds. The chosen field goes up through the callback and comes back down in the column
 * itself, so no choice is kept here. Each row also checks its own cells against that field and
 * shows the warnings below the select.
 */
import { memo, useMemo } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { CAMPOS_DA_PLANILHA, camposDaPlanilha } from './camposDaPlanilha'
import { avisoDasDatas, celulasComProblema } from './conferirColunas'
import type { ColunaDaPlanilha, PlanilhaDePessoas } from './lerPlanilha'

export type CampoDaColuna = ColunaDaPlanilha['campo']
type AoTrocarCampo = (indice: number, campo: CampoDaColuna) => void

/**
 * Built once, since the options are the same for every row; "ignorar" comes first and is the value
 * of a column that is left out.
 */
const OPCOES = [
  { id: 'ignorar', nome: 'Não importar' },
  ...camposDaPlanilha.map(campo => ({ id: campo, nome: CAMPOS_DA_PLANILHA[campo].rotulo })),
]

interface PropsDaColuna {
  coluna: ColunaDaPlanilha
  linhas: PlanilhaDePessoas['linhas']
  aoTrocar: AoTrocarCampo
}

/**
 * The scans of the cells depend on the column and the rows alone, so a new callback may redraw the
 * row without reading the spreadsheet again.
 */
const Coluna = memo(function Coluna({ coluna, linhas, aoTrocar }: PropsDaColuna) {
  const { indice, cabecalho, campo, amostras } = coluna
  // Only the first problem is quoted, next to the total: with three bad cells the row says "3
  // valores a conferir" and shows one of them.
  const problemas = useMemo(() => celulasComProblema(coluna, linhas), [coluna, linhas])
  const datas = useMemo(() => avisoDasDatas(coluna, linhas), [coluna, linhas])
  // True for a column that stays out of the import, which is drawn in grey.
  const fica = campo === 'ignorar'
  return (
    <li className="grid grid-cols-1 items-start gap-x-6 gap-y-1 px-4 py-2.5 sm:grid-cols-[minmax(0,34rem)_16rem] sm:px-5">
      <div className={juntarClasses('min-w-0 text-sm', fica && 'text-slate-500')}>
        <p className={juntarClasses('truncate font-medium', !fica && 'text-slate-900')}>{cabecalho}</p>
        <p className="truncate text-slate-600">{amostras.join(' · ') || 'Coluna vazia'}</p>
      </div>
      <div className="min-w-0">
        <SelecaoComBusca
          value={campo}
          aria-label={`O que a coluna ${cabecalho} traz`}
          aoEscolher={valor => aoTrocar(indice, valor as CampoDaColuna)}
          className={fica ? 'text-slate-500' : undefined}
          opcoes={OPCOES}
        />
        {problemas.length > 0 && (
          <AvisoEmLinha>
            {problemas.length === 1 ? '1 valor a conferir' : `${problemas.length} valores a conferir`}: “{problemas[0]}”
          </AvisoEmLinha>
        )}
        {datas && <AvisoEmLinha>{datas}</AvisoEmLinha>}
      </div>
    </li>
  )
})

interface Props extends Pick<PlanilhaDePessoas, 'colunas' | 'linhas'> {
  aoTrocar: AoTrocarCampo
}

/** O que cada coluna da planilha traz para a ficha, com os palpites já feitos. */
export const ColunasDaPlanilha = ({ colunas, linhas, aoTrocar }: Props) => (
  <ul aria-label="Colunas da planilha" className="divide-y divide-slate-200">
    {colunas.map(coluna => (
      <Coluna key={coluna.indice} coluna={coluna} linhas={linhas} aoTrocar={aoTrocar} />
    ))}
  </ul>
)
