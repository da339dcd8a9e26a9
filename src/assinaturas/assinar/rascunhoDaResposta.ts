import type { Dia } from '@/data/calendario/dias'
import type { VistaDeQuemAssina, VistaDoLink } from '../contratos'
import type { MetodoDeAssinatura, RespostaDoSignatario } from '../tipos'
import { NADA_PREENCHIDO, type Preenchimento } from './preenchimento'
import type { SessaoGuardada } from './sessaoGuardada'

/** O que a pessoa já fez: sobrevive a uma página recarregada, e a uma confirmação que vence a meio. */
export interface RascunhoDaResposta {
  preenchimento: Preenchimento
  /** Nula enquanto se pode escolher entre várias. */
  resposta: RespostaDoSignatario | null
  motivo: string
  diasMarcados: Dia[]
  leu: boolean
  aceitou: boolean
  cpf: string
  metodo: MetodoDeAssinatura
  digital: VistaDoLink['assinaturaDigital'] | null
  /** Quando o documento se abriu, em milissegundos. */
  inicio: number
  /** "{documento}:{página}" de cada página que passou pela tela. */
  paginasVistas: ReadonlySet<string>
}

/** As respostas de quem não recusa. */
export const respostasDeAcordo = ({ respostasPossiveis }: VistaDeQuemAssina['eu']): RespostaDoSignatario[] =>
  respostasPossiveis.filter(resposta => resposta !== 'recusou')

export function novoRascunho({ eu, assinaturaDigital }: VistaDeQuemAssina, vista: VistaDoLink): RascunhoDaResposta {
  const [unica, ...outras] = respostasDeAcordo(eu)
  const digital = assinaturaDigital ?? vista.assinaturaDigital ?? null
  const deAgora = digital && (digital.como === 'cidadao' ? 'govbr' : 'certificado')
  return {
    preenchimento: NADA_PREENCHIDO,
    resposta: unica && !outras.length ? unica : null,
    motivo: '',
    diasMarcados: [],
    leu: false,
    aceitou: false,
    cpf: '',
    metodo: deAgora ?? eu.metodos[0] ?? 'codigo',
    digital,
    inicio: Date.now(),
    paginasVistas: new Set(),
  }
}

/** Como cabe no que a aba guarda. */
export type RascunhoGuardado = Omit<RascunhoDaResposta, 'paginasVistas'> & { paginasVistas: string[] }

export const paraGuardar = (rascunho: RascunhoDaResposta): RascunhoGuardado => ({
  ...rascunho,
  paginasVistas: [...rascunho.paginasVistas],
})

/** A assinatura digital pode ter sido feita depois: quem vai ao provedor do certificado sai desta página. */
export function retomarRascunho({
  abrir,
  validar,
  rascunho,
}: Pick<SessaoGuardada, 'abrir' | 'validar' | 'rascunho'>): RascunhoDaResposta {
  const novo = novoRascunho(validar, abrir)
  if (!rascunho) return novo
  const { digital, metodo } = novo
  const { paginasVistas, ...guardado } = rascunho
  return { ...novo, ...guardado, paginasVistas: new Set(paginasVistas), ...(digital && { digital, metodo }) }
}
