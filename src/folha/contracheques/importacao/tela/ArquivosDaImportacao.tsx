/*
 * Lists the chosen files, each with either its problem or a one-line summary of what was read. It
 * keeps no state: removing a file hands the remaining ones to the parent, which passes the new
 * list back down.
 */
import { X } from 'lucide-react'
import { competenciaPorExtenso, quantidadeComNome } from '@/data/calendario/textos'
import { comPontos } from '@/data/texto/basico'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { PROGRAMA_DE_FORA } from '../../../programaDeFora'
import type { ArquivoDeContracheques } from '../lerArquivo'
import { TIPOS_DE_IMPORTACAO } from '../tipos'

/**
 * Missing columns come before any reading error, because the user can act on them by exporting
 * another model. With all columns present the result is the file's own error, and null means there
 * is no problem.
 */
function problemaDo({ erro, lido: { faltam } }: ArquivoDeContracheques, modelo: string): string | null {
  if (!faltam.length) return erro
  return `Este não é o arquivo do modelo certo (faltam as colunas ${faltam.join(', ')}). No ${PROGRAMA_DE_FORA}, exporte o modelo "${modelo}" (ou o de férias, ou o do 13º) em "XLS/XLSX Dados Arquivo".`
}

function resumoDo({ lido, sugestao }: ArquivoDeContracheques): string {
  const { recibos, linhasIgnoradas, verbasSemValor, tiposDoArquivo } = lido
  // Returns before the suggested type is mentioned, since a suggestion made from no receipts says
  // nothing about the file.
  if (!recibos.length) return 'Nenhuma pessoa neste arquivo (só o cabeçalho).'
  // Unreadable months become empty arrays and vanish in flatMap; the Set keeps each remaining
  // month once.
  const competencias = [...new Set(recibos.flatMap(({ competencia }) => competencia || []))].sort()
  // Zero counts are passed as falsy values, not as text. The mixture note needs at least two types
  // in the file.
  return comPontos(
    quantidadeComNome(recibos.length, 'pessoa', 'pessoas'),
    competencias.map(competenciaPorExtenso).join(', '),
    `parece ${TIPOS_DE_IMPORTACAO[sugestao.tipo].rotulo.toLowerCase()}`,
    linhasIgnoradas &&
      quantidadeComNome(linhasIgnoradas, 'linha sem dado de pessoa ignorada', 'linhas sem dado de pessoa ignoradas'),
    verbasSemValor && quantidadeComNome(verbasSemValor, 'verba sem valor', 'verbas sem valor'),
    tiposDoArquivo.length > 1 && `mistura ${tiposDoArquivo.join(' e ')}`,
  )
}

interface Props {
  arquivos: readonly ArquivoDeContracheques[]
  modeloDeFora: string
  /**
   * Receives the whole list that should remain, not the file that was removed.
   */
  aoMudar: (arquivos: ArquivoDeContracheques[]) => void
}

/**
 * The empty:hidden class hides the border when there are no files. Removal compares objects by
 * identity, so it takes out exactly the entry whose button was pressed.
 */
export const ArquivosDaImportacao = ({ arquivos, modeloDeFora, aoMudar }: Props) => (
  <ul className="divide-y divide-slate-100 rounded-lg border border-slate-200 bg-white empty:hidden">
    {arquivos.map(arquivo => {
      const problema = problemaDo(arquivo, modeloDeFora)
      return (
        <li key={arquivo.nome} className="flex items-center gap-3 px-4 py-2 text-sm">
          <div className="min-w-0 flex-1">
            <p className="truncate font-medium text-slate-900">{arquivo.nome}</p>
            <p className={problema ? 'text-red-700' : 'text-slate-600'}>{problema ?? resumoDo(arquivo)}</p>
          </div>
          <BotaoIcone
            title={`Tirar ${arquivo.nome}`}
            onClick={() => aoMudar(arquivos.filter(outro => outro !== arquivo))}
          >
            <X size={16} />
          </BotaoIcone>
        </li>
      )
    })}
  </ul>
)
