import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { MedicoDoAtestado } from './tipos'

export const COLECAO_SAUDE_DAS_AUSENCIAS = 'ocorrencias_saude'

/** O CID, o profissional e o local do atendimento. */
export const podeLerSaude = (
  role: string | null | undefined,
  papeisExtras: readonly string[] = [],
  isSuperAdmin = false,
): boolean => leColecaoInteira(COLECAO_SAUDE_DAS_AUSENCIAS, { role, papeisExtras, isSuperAdmin })

type MedicoGuardado = Partial<MedicoDoAtestado> | null | undefined

/** A mesma em todos os atestados de um registro, como quer que o nome esteja escrito; vazia sem o número. */
export function chaveDoMedico(medico: MedicoGuardado): string {
  const numero = String(medico?.numero ?? '')
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .replace(/^0+(?=.)/, '')
  return numero && [medico?.conselho, (medico?.conselho !== 'RMS' && medico?.uf) || 'BR', numero].join('|')
}

export function exibicaoDoMedico(medico: MedicoGuardado): string {
  const { nome, conselho, numero, uf } = medico ?? {}
  const registro = numero && `${conselho ?? ''} ${numero}${uf ? `/${uf}` : ''}`.trim()
  return [nome, registro].filter(Boolean).join(' — ')
}

/** "m545" e "M54.5" são o mesmo código. Em branco não é erro: o CID só vai no atestado se o paciente quiser. */
export function lerCid(texto: unknown): { cid: string | null; erro: string | null } {
  const escrito = typeof texto === 'string' ? texto.trim().toUpperCase() : ''
  if (!escrito) return { cid: null, erro: null }
  const [, categoria, detalhe] = /^([A-Z]\d{2})[.,-]?(\d)?$/.exec(escrito.replace(/\s/g, '')) ?? []
  if (!categoria) return { cid: null, erro: 'O CID é uma letra e dois ou três números, como J11 ou M54.5.' }
  return { cid: detalhe ? `${categoria}.${detalhe}` : categoria, erro: null }
}

/** Os códigos do eSocial. */
export const ACIDENTES_DE_TRANSITO = {
  '1': 'Atropelamento',
  '2': 'Colisão',
  '3': 'Outro acidente de trânsito',
} as const
