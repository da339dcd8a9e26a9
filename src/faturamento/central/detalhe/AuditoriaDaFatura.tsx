/*
 * Shows what the audit found on an invoice, who released it and who checked it, and lets an editor
 * mark it as checked. The button needs both podeEditar and faturaAConferir. Nothing is kept in
 * local state: the texts follow the invoice received as a prop.
 */
import { dataHoraBrAs } from '@/data/calendario/textos'
import { useToast } from '@/data/ui/avisos/toasts'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErroDaFatura } from '@/sessao/erros/frases'
import { faturaAConferir } from '../../emitir/auditoriaDoFaturamento'
import { acaoDaFatura } from '../../fatura/acaoDaFatura'
import type { Fatura } from '../../tipos'
import { Frases } from '../aFaturar/LinhaDoAFaturar'

export function AuditoriaDaFatura({ fatura, podeEditar }: { fatura: Fatura; podeEditar: boolean }) {
  const notificar = useToast()
  const { auditoria, auditoriaConferida: conferida } = fatura
  // Covers a missing audit, a missing list and an empty one. It stays below useToast because hooks
  // must run on each render.
  if (!auditoria?.achados?.length) return null
  const { achados, liberacao } = auditoria
  // Success and failure both end in a toast, so a rejected action does not go unhandled.
  const conferir = () =>
    acaoDaFatura({ acao: 'conferir-auditoria', faturaId: fatura.id }).then(
      ({ texto }) => notificar(texto),
      erro => notificar(mensagemDeErroDaFatura(erro, 'a conferência'), 'error'),
    )
  return (
    <BlocoDaJanela titulo="O que a auditoria achou">
      <div className="flex flex-col items-start gap-2 text-sm text-slate-600">
        <Frases frases={achados} marca="•" cor="text-slate-800" />
        {liberacao && (
          <p>
            Liberada por {liberacao.por} em {dataHoraBrAs(liberacao.em)}
            {liberacao.aprovadaPor && `, com a aprovação de ${liberacao.aprovadaPor}`}: {liberacao.justificativa}
          </p>
        )}
        {conferida && (
          <p>
            Conferida por {conferida.por} em {dataHoraBrAs(conferida.em)}.
          </p>
        )}
        {podeEditar && faturaAConferir(fatura) && (
          <Botao variante="secundario" onClick={conferir}>
            Marcar como conferida
          </Botao>
        )}
      </div>
    </BlocoDaJanela>
  )
}
