import { Download, FileSpreadsheet } from 'lucide-react'
import { type DragEvent, useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { baixarPlanilha } from '@/data/planilha/baixarPlanilha'
import { juntarClasses } from '@/data/texto/basico'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { planilhaDeExemplo } from './camposDaPlanilha'

interface Props {
  lendo: boolean
  aoEscolher: (arquivo: File) => void
}

export function EscolhaDaPlanilha({ lendo, aoEscolher }: Props) {
  const notify = useToast()
  const seletor = useRef<HTMLInputElement>(null)
  const [porCima, setPorCima] = useState(false)

  const escolher = (arquivo: File | undefined) => {
    if (arquivo && !lendo) aoEscolher(arquivo)
  }
  const soltar = (evento: DragEvent) => {
    evento.preventDefault()
    setPorCima(false)
    escolher(evento.dataTransfer.files[0])
  }
  const baixarModelo = () =>
    baixarPlanilha(planilhaDeExemplo(), 'modelo-de-colaboradores.xlsx').catch(erro => notify(erro, 'error'))

  return (
    <SecaoDaPagina>
      <SeletorDeArquivo
        ref={seletor}
        accept=".xlsx,.xls,.ods,.csv,.txt"
        aria-label="Planilha de colaboradores"
        aoEscolher={([arquivo]) => escolher(arquivo)}
      />
      <button
        type="button"
        disabled={lendo}
        onClick={() => seletor.current?.click()}
        onDragOver={evento => {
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
      <div className="mt-3 flex flex-wrap items-center justify-between gap-x-4 gap-y-2 text-sm text-slate-600">
        <p className="min-w-0 flex-1 basis-72">
          Qualquer planilha serve: as colunas são reconhecidas e você confere antes. Nada é gravado agora.
        </p>
        <Botao variante="secundario" icone={<Download aria-hidden size={16} />} onClick={baixarModelo}>
          Baixar modelo
        </Botao>
      </div>
    </SecaoDaPagina>
  )
}
