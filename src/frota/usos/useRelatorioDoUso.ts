/*
 * Prepares the printed report of one vehicle use. The hook returns a function that, for a given
 * summary, reads the signatures and visit runs, turns the runs into route lines and hands
 * everything to papelDoUso inside the print job.
 */
import { idDoDocumento, onde } from '@nuvem/cliente/banco'
import { agoraEmISO } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { useSaidaDoPapel } from '../useSaidaDoPapel'
import { papelDoUso } from './papelDoUso'
import type { ResumoDoUso } from './resumo'
import { rotasDoUso } from './rotasDoUso'

/**
 * Keyed by id, so a signature is found by the id of the inspection it belongs to.
 */
export const lerAssinaturas = async (vistoriasIds: readonly string[]) =>
  mapaPorId(await lerUmaVez('frota_assinaturas', onde(idDoDocumento(), 'in', vistoriasIds)))

/** O papel de um uso, com as assinaturas dele. Enquanto um se monta, outro pedido não conta. */
export function useRelatorioDoUso(soOsSeusAbastecimentos: boolean) {
  const marca = marcaDaIdentidade(useIdentidadeVisual())
  const { imprimir, ocupado } = useSaidaDoPapel('o relatório do uso')
  return (resumo: ResumoDoUso) => {
    if (ocupado) return
    void imprimir(async () => {
      const { retirada, devolucao } = resumo.uso
      // Both reads run together. A use may lack either half, and flatMap leaves out the missing
      // id. A failed signature read rejects the whole job, while a failed run read only gives an
      // empty list.
      const [assinaturas, execucoes] = await Promise.all([
        lerAssinaturas([retirada, devolucao].flatMap(vistoria => vistoria?.id ?? [])),
        // Sem elas, o papel sai do mesmo modo.
        retirada ? lerUmaVez('visitas_execucoes', onde('retiradaId', '==', retirada.id)).catch(() => []) : [],
      ])
      const rotas = rotasDoUso(execucoes)
      return papelDoUso({ resumo, marca, assinaturas, rotas, soOsSeusAbastecimentos, emitidoEm: agoraEmISO() })
    })
  }
}
