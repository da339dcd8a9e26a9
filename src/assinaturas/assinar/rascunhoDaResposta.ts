import type { Dia } from '@/data/calendario/dias'
import type { VistaDeQuemAssina, VistaDoLink } from '../contratos'
import type { MetodoDeAssinatura, RespostaDoSignatario } from '../tipos'
import { NADA_PREENCHIDO, type Preenchimento } from './preenchimento'

/** O que a pessoa já fez; vive na página, e sobrevive a uma confirmação que vence a meio. */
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
