/*
 * Converts the health fields typed in the absence form into what can be saved, along with the
 * errors to show per field. lerSaudeDigitada matches the chosen professional and place against the
 * registered ones, and says whether a newly typed professional still has to be registered. It only
 * computes; saving is up to the caller.
 */
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { lerCid } from '../atestado'
import {
  type CadastroDeSaude,
  errosDoProfissional,
  medicoDoAtestado,
  normalizarProfissional,
} from '../saude/cadastros/cadastroDeSaude'
import type { SaudeDaAusencia } from '../tipos'

/**
 * Value of profissionalId that means the professional is being typed in, not picked from the list.
 */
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
  erros: ErrosPorCampo
  /** Ausente quando nada foi dito. */
  saude?: Pick<SaudeDaAusencia, 'cid' | 'medico' | 'local'>
  aCadastrar?: ReturnType<typeof normalizarProfissional>['profissional']
}

export function lerSaudeDigitada(digitada: SaudeDigitada, cadastros: readonly CadastroDeSaude[]): SaudeLida {
  const { profissionalId, localId, nome, conselho, numero, uf } = digitada
  const { cid, erro } = lerCid(digitada.cid)
  const novo = profissionalId === PROFISSIONAL_NOVO ? normalizarProfissional({ nome, conselho, numero, uf }) : null
  const erros = { cid: erro, ...(novo && errosDoProfissional({ nome, conselho, numero, uf })) }
  // A professional typed as new may already be registered: the lookup uses the normalised id, and
  // a match is used in place of the typed data, leaving aCadastrar null.
  const doCadastro = cadastros.find(({ id }) => id === (novo?.profissional?.id ?? profissionalId))
  const profissional = doCadastro?.especie === 'profissional' ? doCadastro : novo?.profissional
  const medico = profissional ? medicoDoAtestado(profissional) : null
  const lugar = cadastros.find(({ id }) => id === localId)
  const local = lugar && { id: lugar.id, nome: lugar.nome }
  // With no CID, professional or place, saude is left out, so the caller has nothing to save; the
  // errors are returned either way.
  return cid || medico || local
    ? { erros, saude: { cid, medico, local }, aCadastrar: doCadastro ? null : novo?.profissional }
    : { erros }
}
