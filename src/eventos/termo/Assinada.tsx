/*
 * Shows one signature already given on the term: the drawn image when there is one, a title, a
 * single line joined from the details that are filled in, and an annul button.
 */
import { Botao } from '@/data/ui/pagina/Botao'
import type { AssinaturaDaCasa, AssinaturaDaEmpresaNoTermo } from '../tipos'
import { dataHoraCurta, textoDaOrigemDaAssinatura } from './assinaturaDaEmpresa'

interface PropsDaAssinada {
  titulo: string
  /**
   * The origin text depends on the key being there, not on its value: with origem null the line
   * still ends in "assinatura-padrão".
   */
  assinatura: AssinaturaDaCasa | AssinaturaDaEmpresaNoTermo
  /**
   * Null hides the button. No permission is checked here, so the caller decides who may annul.
   */
  aoAnular: (() => void) | null
}

export const Assinada = ({ titulo, assinatura, aoAnular }: PropsDaAssinada) => (
  <div className="flex flex-wrap items-center gap-3 text-sm">
    {assinatura.rubricaDataUrl && (
      <img
        src={assinatura.rubricaDataUrl}
        alt="Rubrica"
        className="h-12 rounded border border-slate-200 bg-white px-2"
      />
    )}
    <div className="min-w-0 flex-1">
      <p className="font-medium text-slate-900">{titulo}</p>
      <p className="text-slate-600">
        {[
          assinatura.nome,
          assinatura.cargo,
          dataHoraCurta(assinatura.em),
          'origem' in assinatura && textoDaOrigemDaAssinatura(assinatura.origem),
        ]
          .filter(Boolean)
          .join(' · ')}
      </p>
    </div>
    {aoAnular && (
      <Botao
        variante="escritorio"
        title="Assinou errado? Anula com motivo (a antiga vira histórico) e libera assinar de novo"
        onClick={aoAnular}
      >
        Anular
      </Botao>
    )}
  </div>
)
