/*
 * Edits a list of extra dates, with a field and a remove button for each, and hands the caller a
 * new list on every change.
 */
import { CampoData } from '@/data/ui/formulario/CampoData'
import { BotaoAdicionar, BotaoRemover } from '@/data/ui/formulario/linhas'

interface Props {
  /**
   * Dates are told apart by position, so repeats are accepted here. A newly added row starts
   * without a date.
   */
  datas: readonly string[]
  mudar: (datas: string[]) => void
}

/** Os outros dias em que o evento novo também se cria. */
export const OutrasDatas = ({ datas, mudar }: Props) => (
  <div className="flex flex-wrap items-center gap-2">
    {datas.map((data, i) => (
      <span key={i} className="flex items-center gap-1">
        <CampoData aria-label={`Outra data ${i + 1}`} value={data} aoMudar={nova => mudar(datas.with(i, nova))} />
        <BotaoRemover aria-label={`Remover a outra data ${i + 1}`} onClick={() => mudar(datas.toSpliced(i, 1))} />
      </span>
    ))}
    <BotaoAdicionar className="sm:w-auto" onClick={() => mudar([...datas, ''])}>
      Criar também em outra data
    </BotaoAdicionar>
  </div>
)
