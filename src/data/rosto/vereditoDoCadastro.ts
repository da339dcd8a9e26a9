/*
 * Judges a new face registration from two distances, where smaller means more alike: to the face
 * the person has now and to the nearest other person. The confusion test runs first, then the test
 * against the current face, and what passes both is `ok`. The result carries the verdict, the
 * sentence to show and whether someone must confirm.
 */
import { emTresCasas } from './descritor'
import { LIMIAR_DE_RECADASTRO, LIMIAR_IDENTIDADE, ZONA_SEGURA } from './faceLimiar'

/** Quanto a outra pessoa tem de estar mais perto do que o próprio cadastro. */
const FOLGA_DE_CONFUSAO = 0.05

export interface DistanciasDoCadastro {
  /** Ausente no primeiro rosto da pessoa. */
  distanciaDoAtual?: number | null
  distOutro?: number | null
  nomeOutro?: string | null
}

export interface VereditoDoCadastro extends DistanciasDoCadastro {
  folga: number | null
  veredito: 'confunde-com-outro' | 'pessoa-diferente' | 'ok'
  exigeConfirmacao: boolean
  recado: string
}

/**
 * Ao primeiro rosto falta com que comparar, e entre centenas de colegas quase sempre há um parecido: com o limite de
 * reconhecer, o aviso falharia tanto que ninguém o leria.
 */
export function confundeComOutro(doAtual: number | null, doOutro: number | null): boolean {
  if (doOutro === null) return false
  // With a current face at 0.40, another person at 0.34 can confuse, as it is below 0.40 - 0.05,
  // while one at 0.36 cannot. The identity limit must hold as well.
  return doAtual === null
    ? doOutro <= ZONA_SEGURA
    : doOutro <= LIMIAR_IDENTIDADE && doOutro < doAtual - FOLGA_DE_CONFUSAO
}

/**
 * Without a current face there is nothing to differ from, so null answers false.
 */
export const pareceOutraPessoa = (doAtual: number | null): boolean => doAtual !== null && doAtual > LIMIAR_DE_RECADASTRO

function julgar(distancias: DistanciasDoCadastro): Pick<VereditoDoCadastro, 'veredito' | 'recado'> {
  const { distanciaDoAtual: atual = null, distOutro: outro = null, nomeOutro } = distancias
  if (confundeComOutro(atual, outro)) {
    const doQue = atual === null ? '' : ` do que com este cadastro (${atual})`
    return {
      veredito: 'confunde-com-outro',
      recado: `⚠ Este rosto bate MAIS com ${nomeOutro || 'outra pessoa já cadastrada'} (distância ${outro})${doQue}. Se gravar assim, a porta pode reconhecer a pessoa errada. Confira se a foto é da pessoa certa.`,
    }
  }
  // Reached only when no other person is confusingly near, so a face that is far from its own
  // record and near someone else's gets the more serious message above.
  if (pareceOutraPessoa(atual))
    return {
      veredito: 'pessoa-diferente',
      recado: `Este rosto NÃO é o mesmo que está cadastrado hoje (distância ${atual}, limite ${LIMIAR_DE_RECADASTRO}). Se o cadastro antigo é que estava errado, pode gravar — o rosto anterior fica guardado no histórico.`,
    }
  const partes = [atual === null ? 'primeiro rosto desta pessoa' : `reconhece como a mesma pessoa (distância ${atual})`]
  if (outro !== null) partes.push(`a pessoa mais parecida da base está a ${outro}${nomeOutro ? ` (${nomeOutro})` : ''}`)
  return { veredito: 'ok', recado: `✔ ${partes.join(' · ')}.` }
}

export function vereditoDoCadastroFacial(distancias: DistanciasDoCadastro): VereditoDoCadastro {
  const { distanciaDoAtual = null, distOutro = null } = distancias
  // Positive when the other person is farther than the current face: 0.42 against 0.30 gives 0.12.
  // Null if either distance is missing.
  const folga = distanciaDoAtual === null || distOutro === null ? null : emTresCasas(distOutro - distanciaDoAtual)
  const { veredito, recado } = julgar(distancias)
  return { ...distancias, folga, veredito, recado, exigeConfirmacao: veredito !== 'ok' }
}
