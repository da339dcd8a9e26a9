import { X } from 'lucide-react'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import type { Cadastros } from './cadastros'
import { reabrirLotacao } from './gravarLotacao'
import { AVISO_DE_REABERTA } from './JanelaDaLotacao'
import { desfazerRepeticao, type UltimaAcao } from './salvarEdicao'

interface Props {
  acao: UltimaAcao
  cadastros: Cadastros
  /** Um lote só se desfaz depois de conferido. */
  aoConferirOLote: (loteId: string) => void
  aoDispensar: () => void
}

export function AvisoDeDesfazer({ acao, cadastros, aoConferirOLote, aoDispensar }: Props) {
  const notificar = useToast()
  const [desfazendo, setDesfazendo] = useState(false)
  async function desfazer() {
    if (acao.tipo === 'lote') return aoConferirOLote(acao.loteId)
    setDesfazendo(true)
    try {
      if (acao.tipo === 'repeticao') await desfazerRepeticao(acao.escalaId, acao.serieId, hoje())
      else await reabrirLotacao(acao.lotacao, cadastros.escalas, cadastros.postoDe(acao.lotacao.postoId) ?? null)
      notificar(acao.tipo === 'repeticao' ? 'Repetição desfeita: os dias voltaram para a escala.' : AVISO_DE_REABERTA)
      aoDispensar()
    } catch (erro) {
      notificar(`Não desfiz: ${motivoDoErro(erro)}.`, 'error')
    }
    setDesfazendo(false)
  }
  return (
    <div className="flex items-center gap-2">
      <p role="status" className="min-w-0 flex-1 text-sm text-slate-900">
        {acao.texto}
      </p>
      <Botao variante="secundario" disabled={desfazendo} onClick={desfazer}>
        Desfazer
      </Botao>
      <BotaoIcone title="Dispensar o aviso" onClick={aoDispensar}>
        <X aria-hidden size={16} />
      </BotaoIcone>
    </div>
  )
}
