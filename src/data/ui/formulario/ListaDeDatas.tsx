/*
 * Edits a list of dates, one field per date, with buttons to remove each one and to add another.
 * The list belongs to the parent: each action builds a new array and hands it over whole, leaving
 * the received one untouched. A date just added is an empty string, so the parent must accept
 * blanks.
 */
import { CampoData } from './CampoData'
import { BotaoAdicionar, BotaoRemover } from './linhas'

interface Props {
  datas: readonly string[]
  aoMudar: (datas: string[]) => void
  /** O nome de cada uma, a que se junta o número: "Outra data". */
  rotulo: string
  /** "Remover a outra data". */
  remover: string
  adicionar: string
}

export const ListaDeDatas = ({ datas, aoMudar, rotulo, remover, adicionar }: Props) => (
  <div className="flex flex-wrap items-center gap-2">
    {datas.map((data, i) => (
      <span key={i} className="flex items-center gap-1">
        <CampoData aria-label={`${rotulo} ${i + 1}`} value={data} aoMudar={nova => aoMudar(datas.with(i, nova))} />
        <BotaoRemover aria-label={`${remover} ${i + 1}`} onClick={() => aoMudar(datas.toSpliced(i, 1))} />
      </span>
    ))}
    <BotaoAdicionar className="sm:w-auto" onClick={() => aoMudar([...datas, ''])}>
      {adicionar}
    </BotaoAdicionar>
  </div>
)
