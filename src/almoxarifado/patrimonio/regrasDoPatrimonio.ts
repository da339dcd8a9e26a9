/*
 * Turns a config that may be null or partial into a complete set of rules, with the term's text
 * trimmed or empty, and saves an edit by handing over the rules as opened and as they stand now.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { regrasDaEntrega } from '../saldos/comprovacao'
import type { ConfigDoPatrimonio } from '../tipos'
import type { RegrasDaEntrega } from '../tiposDoMaterial'

export type RegrasDoPatrimonio = RegrasDaEntrega & Required<Pick<ConfigDoPatrimonio, 'termoTexto'>>

/** Como a janela as gravaria sem mudar nada. */
export const regrasDoPatrimonio = (config: Partial<ConfigDoPatrimonio> | null): RegrasDoPatrimonio => ({
  ...regrasDaEntrega(config),
  termoTexto: config?.termoTexto?.trim() ?? '',
})

export const gravarRegras = (aoAbrir: RegrasDoPatrimonio, agora: RegrasDoPatrimonio): Promise<void> =>
  gravarEdicao('config', 'patrimonio', aoAbrir, agora, { ler: regrasDoPatrimonio, criar: true })
