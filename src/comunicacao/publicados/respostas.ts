import type { CienciaDoDocumento, DocumentoPublicado } from './publicado'

export const RESPOSTAS_DO_DOCUMENTO: Readonly<Record<NonNullable<CienciaDoDocumento['resposta']>, string>> = {
  concordo: 'Concordo',
  ressalva: 'Concordo com ressalva',
  discordo: 'Não concordo',
}

export const MAXIMO_DA_RESSALVA = 1000

/** Coleção `respostas_dos_publicados`: o que a pessoa fez de um documento, sem o papel, que é o que pesa. */
export interface RespostaDoPublicado
  extends Pick<DocumentoPublicado, 'funcionarioId' | 'tipo' | 'referencia' | 'abertoEm' | 'ciencia'>,
    Partial<Pick<DocumentoPublicado, 'titulo' | 'publicadoEm' | 'retrato'>> {
  id: string
}

/** Coleção `portal_respostas_anteriores`. */
export interface RespostaAnterior extends RespostaDoPublicado {
  motivo?: 'apagado' | 'republicado'
  substituidoEm?: string
  substituidoPor?: string
}

export function resumoDasRespostas(publicados: readonly Pick<RespostaDoPublicado, 'ciencia' | 'abertoEm'>[]) {
  const resumo = { publicados: publicados.length, concordo: 0, ressalva: 0, discordo: 0, semResposta: 0, naoAbertos: 0 }
  for (const { ciencia, abertoEm } of publicados) {
    resumo[ciencia ? (ciencia.resposta ?? 'concordo') : 'semResposta']++
    if (!ciencia && !abertoEm) resumo.naoAbertos++
  }
  return resumo
}
