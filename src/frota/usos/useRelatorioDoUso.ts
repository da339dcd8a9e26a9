import { idDoDocumento, onde } from '@nuvem/cliente/banco'
import { useRef } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { abrirPapel, papelNaPropriaTela } from '@/data/papel/abrir'
import { montarPapel } from '@/data/papel/documentoLayout'
import { useToast } from '@/data/ui/avisos/toasts'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { fraseDaFalha } from '../falhas'
import { papelDoUso } from './papelDoUso'
import type { ResumoDoUso } from './resumo'

export const lerAssinaturas = async (vistoriasIds: readonly string[]) =>
  mapaPorId(await lerUmaVez('frota_assinaturas', onde(idDoDocumento(), 'in', vistoriasIds)))

/** O papel de um uso, com as assinaturas dele. Enquanto um se monta, outro pedido não conta. */
export function useRelatorioDoUso(soOsSeusAbastecimentos: boolean) {
  const marca = marcaDaIdentidade(useIdentidadeVisual())
  const notificar = useToast()
  const montando = useRef(false)
  return async (resumo: ResumoDoUso): Promise<void> => {
    if (montando.current) return
    montando.current = true
    // No clique: depois de uma espera, o navegador bloqueia a janela.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    const { retirada, devolucao } = resumo.uso
    try {
      const assinaturas = await lerAssinaturas([retirada, devolucao].flatMap(vistoria => vistoria?.id ?? []))
      const papel = papelDoUso({ resumo, marca, assinaturas, soOsSeusAbastecimentos, emitidoEm: agoraEmISO() })
      const problema = abrirPapel(montarPapel(papel), 'o relatório do uso', janela)
      if (problema) notificar(problema, 'error')
    } catch (erro) {
      janela?.close()
      notificar(fraseDaFalha('Não consegui montar o relatório')(erro), 'error')
    } finally {
      montando.current = false
    }
  }
}
