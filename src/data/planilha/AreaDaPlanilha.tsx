/*
 * Takes one spreadsheet file, picked through a hidden-away selector or dropped on the button, and
 * hands it to `aoEscolher`. Both ways in meet in `escolher`, which holds the rule that nothing is
 * delivered while `lendo` is true. Nothing is read here: the caller reads the file and sends
 * `lendo` back.
 */
import { FileSpreadsheet } from 'lucide-react'
import { type DragEvent, useRef, useState } from 'react'
import { SeletorDeArquivo } from '../arquivos/SeletorDeArquivo'
import { juntarClasses } from '../texto/basico'

interface Props {
  /** "Planilha de colaboradores". */
  rotulo: string
  lendo: boolean
  aoEscolher: (arquivo: File) => void
}

/** Onde se escolhe, ou se larga, a planilha que se vai importar. */
export function AreaDaPlanilha({ rotulo, lendo, aoEscolher }: Props) {
  const seletor = useRef<HTMLInputElement>(null)
  const [porCima, setPorCima] = useState(false)

  const escolher = (arquivo: File | undefined) => {
    // Dropping selected text instead of a file leaves `files[0]` undefined. `lendo` is tested here
    // too, because the button's `disabled` does not reach the file selector.
    if (arquivo && !lendo) aoEscolher(arquivo)
  }
  const soltar = (evento: DragEvent) => {
    evento.preventDefault()
    // A drop ends the drag without a `dragleave`, so the highlight has to be cleared here.
    setPorCima(false)
    escolher(evento.dataTransfer.files[0])
  }

  return (
    <>
      <SeletorDeArquivo
        ref={seletor}
        accept=".xlsx,.xls,.ods,.csv,.txt"
        aria-label={rotulo}
        aoEscolher={([arquivo]) => escolher(arquivo)}
      />
      <button
        type="button"
        disabled={lendo}
        onClick={() => seletor.current?.click()}
        onDragOver={evento => {
          // Without this the browser refuses the drop, and `onDrop` would not run.
          evento.preventDefault()
          setPorCima(true)
        }}
        onDragLeave={() => setPorCima(false)}
        onDrop={soltar}
        className={juntarClasses(
          'flex w-full flex-col items-center gap-1 rounded-lg border border-dashed px-4 py-10 text-center transition-colors',
          porCima ? 'border-marca-600 bg-marca-50' : 'border-slate-400 hover:border-marca-500 hover:bg-marca-50',
        )}
      >
        <FileSpreadsheet aria-hidden size={28} className="mb-1 text-marca-700" />
        <span role="status" className="font-medium text-slate-900">
          {lendo ? 'Lendo a planilha…' : 'Escolha a planilha ou arraste-a para cá'}
        </span>
        <span className="text-sm text-slate-600">xlsx, xls ou CSV. Vale a primeira aba.</span>
      </button>
    </>
  )
}
