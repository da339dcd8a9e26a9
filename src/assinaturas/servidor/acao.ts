import type { Registro } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { z } from 'zod'
import type { Ator } from '@/sessao/permissoes/ator'
import type { AcaoDoDocumento, AcoesDoDocumento } from '../contratos'
import type { Envelope } from '../tipos'

export interface DocumentoDaAcao {
  contexto: Contexto & { ator: Ator }
  ambiente: string
  /** Como estava ao chegar o pedido; a mudança lê-o de novo, em `naMesa`. */
  envelope: Registro<Envelope>
  /** Quem age, como o histórico o diz. */
  autor: { tipo: 'usuario'; nome: string }
}

/** Uma ação de `assinaturaAcao`, em "{acao}.acaoDaAssinatura.ts". */
export interface AcaoNoServidor {
  entrada: z.ZodType
  /** Além de enviar documentos; sem isto, basta. */
  quem?: (ator: Ator, envelope: Envelope) => boolean
  /** Vale também num documento que está na lixeira. */
  naLixeira?: true
  executar: (dados: never, documento: DocumentoDaAcao) => Promise<object>
}

export const acaoDaAssinatura =
  <A extends AcaoDoDocumento>() =>
  <E extends z.ZodType<AcoesDoDocumento[A]['pede']>>(definicao: {
    entrada: E
    quem?: AcaoNoServidor['quem']
    naLixeira?: true
    executar: (dados: z.output<E>, documento: DocumentoDaAcao) => Promise<AcoesDoDocumento[A]['responde']>
  }): AcaoNoServidor =>
    definicao as unknown as AcaoNoServidor
