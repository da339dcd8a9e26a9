/*
 * Edits a list of days as a row of date fields, where a change, a removal or an addition hands
 * aoMudar a new array and leaves the received one untouched.
 */
import { CampoData } from '@/data/ui/formulario/CampoData'
import { BotaoAdicionar, BotaoRemover } from '@/data/ui/formulario/linhas'

interface Props {
  /**
   * A day just added is blank until it is filled in, so whoever receives the list must cope with
   * blank entries.
   */
  dias: readonly string[]
  aoMudar: (dias: string[]) => void
}

/** Os dias de ficar em casa em que a pessoa veio trabalhar ao posto. */
export const DiasNoPosto = ({ dias, aoMudar }: Props) => (
  <div className="flex flex-wrap items-center gap-2">
    {dias.map((dia, i) => (
      <span key={i} className="flex items-center gap-1">
        <CampoData aria-label={`Dia no posto ${i + 1}`} value={dia} aoMudar={novo => aoMudar(dias.with(i, novo))} />
        <BotaoRemover aria-label={`Remover o dia no posto ${i + 1}`} onClick={() => aoMudar(dias.toSpliced(i, 1))} />
      </span>
    ))}
    <BotaoAdicionar className="sm:w-auto" onClick={() => aoMudar([...dias, ''])}>
      Dia no posto
    </BotaoAdicionar>
  </div>
)
