/*
 * Picks a spreadsheet, reads it and hands the raw cells to the parent through aoLer, without
 * interpreting them. The parent keeps the result and gives it back as planilha, which is used here
 * just for the label beside the buttons. A second button downloads the template to fill in.
 */
import { Download, FileSpreadsheet } from 'lucide-react'
import { useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import { baixarPlanilha } from '@/data/planilha/baixarPlanilha'
import type { Celula } from '@/data/planilha/celula'
import { lerPlanilha } from '@/data/planilha/lerPlanilha'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { MODELO_DA_PLANILHA } from './nomesDaPlanilha'

export interface PlanilhaLida {
  rotulo: string
  linhas: Celula[][]
}

interface Props {
  planilha: PlanilhaLida | null
  aoLer: (planilha: PlanilhaLida | null) => void
}

export function EscolhaDaPlanilha({ planilha, aoLer }: Props) {
  const notify = useToast()
  // The visible button clicks the file input through this ref.
  const seletor = useRef<HTMLInputElement>(null)
  const [lendo, setLendo] = useState(false)

  async function ler(arquivo: File) {
    setLendo(true)
    try {
      const { abas, linhas } = await lerPlanilha(arquivo)
      // Only the first tab is used, so a file with three tabs gets "(lida a 1ª aba de 3)" after
      // its name.
      aoLer({ linhas, rotulo: arquivo.name + (abas.length > 1 ? ` (lida a 1ª aba de ${abas.length})` : '') })
    } catch (erro) {
      // Drops the sheet read earlier, so the batch does not keep showing its lines after another
      // file has failed.
      aoLer(null)
      notify(`Não consegui ler a planilha: ${mensagemDeErro(erro)}`, 'error')
    } finally {
      // Runs after success and failure alike; otherwise the button would stay disabled.
      setLendo(false)
    }
  }

  // The failure is turned into a toast here, because the click handler does not wait for the
  // promise.
  const baixarModelo = () =>
    baixarPlanilha(MODELO_DA_PLANILHA, 'modelo-de-lancamentos.xlsx').catch(erro =>
      notify(mensagemDeErro(erro, 'baixar o modelo'), 'error'),
    )

  return (
    <>
      <p className="text-sm text-slate-600">
        Uma linha por lançamento, com CPF ou matrícula, tipo, horas ou valor, e motivo. O tipo é o nome que aparece em
        "Novo lançamento", ou o código de uma rubrica da empresa.
      </p>
      <div className="flex flex-wrap items-center gap-2">
        <SeletorDeArquivo
          ref={seletor}
          aria-label="Planilha de lançamentos"
          accept=".xlsx,.xls,.ods,.csv"
          aoEscolher={([arquivo]) => ler(arquivo)}
        />
        <Botao
          variante="secundario"
          icone={<FileSpreadsheet size={16} />}
          disabled={lendo}
          onClick={() => seletor.current?.click()}
        >
          {lendo ? 'Lendo…' : 'Escolher a planilha'}
        </Botao>
        <Botao variante="fantasma" icone={<Download size={16} />} onClick={baixarModelo}>
          Baixar o modelo
        </Botao>
        <span className="min-w-0 text-sm break-words text-slate-700">{planilha?.rotulo}</span>
      </div>
    </>
  )
}
