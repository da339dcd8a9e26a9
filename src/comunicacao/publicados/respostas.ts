import { dataHoraBrAs } from '@/data/calendario/textos'
import type { CienciaDoDocumento, DocumentoPublicado, TipoDePublicacao } from './publicado'

/** De um contracheque, a hora é um instante; dos outros papéis, um texto. */
export type RespostaAUmPapel = Omit<CienciaDoDocumento, 'em'> & { em: unknown }

export const RESPOSTAS_DO_DOCUMENTO: Readonly<Record<NonNullable<CienciaDoDocumento['resposta']>, string>> = {
  concordo: 'Concordo',
  ressalva: 'Concordo com ressalva',
  discordo: 'Não concordo',
}

export const MAXIMO_DA_RESSALVA = 1000

const O_QUE_FEZ: typeof RESPOSTAS_DO_DOCUMENTO = {
  concordo: 'Concordou',
  ressalva: 'Concordou com ressalva',
  discordo: 'Não concordou',
}

const O_QUE_SE_RECEBEU: Readonly<Record<string, string>> = {
  aviso_ferias: 'Recebeu o aviso',
  recibo_ferias: 'Recebeu o recibo',
} satisfies Partial<Record<TipoDePublicacao, string>>

/** "Concordou em 03/12/2026 às 08:12". Só a um espelho se diz se está certo; os das férias recebem-se, e o contracheque confere-se. */
export function fraseDaResposta(tipo: string, { resposta = 'concordo', em }: RespostaAUmPapel): string {
  const fez = tipo === 'espelho' ? O_QUE_FEZ[resposta] : (O_QUE_SE_RECEBEU[tipo] ?? 'Recebeu e conferiu')
  return `${fez} em ${dataHoraBrAs(em)}`
}

/** Coleção `respostas_dos_publicados`: o que a pessoa fez de um documento, sem o papel, que é o que pesa. */
export interface RespostaDoPublicado
  extends Pick<DocumentoPublicado, 'funcionarioId' | 'tipo' | 'referencia' | 'abertoEm' | 'ciencia'>,
    Partial<Pick<DocumentoPublicado, 'titulo' | 'publicadoEm' | 'retrato'>> {
  id: string
}

/** Coleção `portal_respostas_anteriores`. */
export interface RespostaAnterior
  extends RespostaDoPublicado,
    Partial<Pick<DocumentoPublicado, 'empresaId' | 'hash' | 'publicadoPor'>> {
  /** O que se publicou por cima. */
  documentoId?: string
  motivo?: 'apagado' | 'republicado' | 'retirado'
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
