/*
 * Offers the two ways to start an import: hand over a spreadsheet, or download a template built
 * from planilhaDeExemplo. Reading isn't done here: the chosen File goes up through aoEscolher, and
 * the parent reports back through lendo while it works on it.
 */
import { Download } from 'lucide-react'
import { AreaDaPlanilha } from '@/data/planilha/AreaDaPlanilha'
import { baixarPlanilha } from '@/data/planilha/baixarPlanilha'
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
  // The catch turns a failed download into an error toast; the click handler ignores the returned
  // promise, so nothing else would report it.
  const baixarModelo = () =>
    baixarPlanilha(planilhaDeExemplo(), 'modelo-de-colaboradores.xlsx').catch(erro => notify(erro, 'error'))

  return (
    <SecaoDaPagina>
      <AreaDaPlanilha rotulo="Planilha de colaboradores" lendo={lendo} aoEscolher={aoEscolher} />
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
