/*
 * Shows what was just done, with a button to undo it and another to dismiss the notice. Undoing
 * depends on the kind of action: a batch is handed to the caller for checking, while a repetition
 * or a lotacao is reverted here through gravar, which also supplies the flag that disables the
 * button meanwhile.
 */
import { X } from 'lucide-react'
import { hoje } from '@/data/calendario/fuso'
import { Dito } from '@/data/ui/avisos/Dito'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { SE_JA_SE_PUBLICOU } from '../agenda/turno'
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
  const { gravar, gravando: desfazendo } = useGravacao({ frase: erro => `Não desfiz: ${motivoDoErro(erro)}.` })
  async function desfazer() {
    // Leaves before gravar, so nothing is written and the notice is not dismissed from here.
    if (acao.tipo === 'lote') return aoConferirOLote(acao.loteId)
    const desfez = await gravar(async () => {
      if (acao.tipo === 'repeticao') {
        // The day is taken at the click, not at render, so a notice left open past midnight still
        // uses the current one.
        const trabalha = await desfazerRepeticao(acao.escalaId, acao.serieId, hoje())
        return `Repetição desfeita: os dias voltaram para a escala.${trabalha ? ` ${SE_JA_SE_PUBLICOU}` : ''}`
      }
      await reabrirLotacao(acao.lotacao, cadastros.escalas, cadastros.postoDe(acao.lotacao.postoId) ?? null)
      return AVISO_DE_REABERTA
    })
    // The notice goes away only after a successful undo; otherwise it stays and the user can try
    // again.
    if (desfez) aoDispensar()
  }
  return (
    <div className="flex items-center gap-2">
      <Dito className="min-w-0 flex-1 text-sm text-slate-900">{acao.texto}</Dito>
      <Botao variante="secundario" disabled={desfazendo} onClick={desfazer}>
        Desfazer
      </Botao>
      <BotaoIcone title="Dispensar o aviso" onClick={aoDispensar}>
        <X aria-hidden size={16} />
      </BotaoIcone>
    </div>
  )
}
