import { lerCid } from '../atestado'
import { type CadastroDeSaude, medicoDoAtestado, normalizarProfissional } from '../saude/cadastros/cadastroDeSaude'
import type { SaudeDaAusencia } from '../tipos'

export const PROFISSIONAL_NOVO = 'novo'
export const SAUDE_EM_BRANCO = {
  cid: '',
  profissionalId: '',
  nome: '',
  conselho: 'CRM',
  numero: '',
  uf: '',
  localId: '',
}
export type SaudeDigitada = typeof SAUDE_EM_BRANCO

interface SaudeLida {
  erro?: string
  /** Ausente quando nada foi dito. */
  saude?: Pick<SaudeDaAusencia, 'cid' | 'medico' | 'local'>
  aCadastrar?: ReturnType<typeof normalizarProfissional>['profissional']
}

export function lerSaudeDigitada(digitada: SaudeDigitada, cadastros: readonly CadastroDeSaude[]): SaudeLida {
  const { profissionalId, localId, nome, conselho, numero, uf } = digitada
  const { cid, erro } = lerCid(digitada.cid)
  if (erro) return { erro }
  const novo = profissionalId === PROFISSIONAL_NOVO ? normalizarProfissional({ nome, conselho, numero, uf }) : null
  if (novo?.erros.length) return { erro: novo.erros.join(' ') }
  const doCadastro = cadastros.find(({ id }) => id === (novo?.profissional?.id ?? profissionalId))
  const profissional = doCadastro?.especie === 'profissional' ? doCadastro : novo?.profissional
  const medico = profissional ? medicoDoAtestado(profissional) : null
  const lugar = cadastros.find(({ id }) => id === localId)
  const local = lugar && { id: lugar.id, nome: lugar.nome }
  return cid || medico || local
    ? { saude: { cid, medico, local }, aCadastrar: doCadastro ? null : novo?.profissional }
    : {}
}
