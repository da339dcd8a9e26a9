import type { AssinaturaFeita } from '../contratos'
import type { CampoDeAssinatura } from '../tipos'

/** O que a pessoa pôs no documento; vale para todos os arquivos dele. */
export interface Preenchimento {
  assinatura: AssinaturaFeita | null
  /** O desenho do visto. */
  rubrica: string | null
  /** O id do campo → o que se escreveu. */
  textos: Record<string, string>
}

export const NADA_PREENCHIDO: Preenchimento = { assinatura: null, rubrica: null, textos: {} }

/** O sistema escreve sozinho o nome, a data e o CPF. */
export const ehDaPessoa = ({ tipo }: Pick<CampoDeAssinatura, 'tipo'>): boolean =>
  tipo === 'assinatura' || tipo === 'visto' || tipo === 'texto'

type Lugar = Pick<CampoDeAssinatura, 'id' | 'tipo'>

export function estaPreenchido({ id, tipo }: Lugar, { assinatura, rubrica, textos }: Preenchimento): boolean {
  if (tipo === 'assinatura') return !!assinatura
  // Quem assina com certificado não desenha nada.
  if (tipo === 'visto') return !!rubrica || assinatura?.tipo === 'digital'
  return tipo !== 'texto' || !!textos[id]?.trim()
}

/** A assinatura faz sempre falta; os outros lugares, só os obrigatórios. */
export const falta = (campo: Lugar & Pick<CampoDeAssinatura, 'obrigatorio'>, preenchimento: Preenchimento): boolean =>
  (campo.obrigatorio || campo.tipo === 'assinatura') && !estaPreenchido(campo, preenchimento)
