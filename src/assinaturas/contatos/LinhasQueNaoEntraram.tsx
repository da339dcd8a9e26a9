/*
 * Lists why spreadsheet lines were left out, in a box that scrolls when long; with no problems it
 * yields false, which React draws as nothing.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { ProblemaDaPlanilha } from './planilhaDeContatos'

export const LinhasQueNaoEntraram = ({ problemas }: { problemas: readonly ProblemaDaPlanilha[] }) =>
  problemas.length > 0 && (
    <Aviso>
      <p className="font-medium">Linhas que não entraram:</p>
      <ul className="max-h-48 list-disc overflow-y-auto pl-5">
        {problemas.map(({ linha, motivo }) => (
          <li key={`${linha} ${motivo}`}>{motivo}</li>
        ))}
      </ul>
    </Aviso>
  )
