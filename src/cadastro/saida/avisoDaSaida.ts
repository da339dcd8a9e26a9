/*
 * Builds the closing message after an employment ends: first what was done, then what the person
 * still has to return or can still access. The car and role phrases come from the same helpers the
 * warnings on the record use, so the wording matches.
 */
import { emLista } from '@/data/texto/basico'
import type { TipoDoToast } from '@/data/ui/avisos/toasts'
import { fraseDosCarros } from './bensEmPosse'
import type { SaidaDaPessoa } from './fichaDeColaborador'
import { fraseDeQuemAindaEntra } from './papeisNoEscritorio'

export interface AvisoDaAcao {
  texto: string
  tipo: TipoDoToast
}

/** Quem ainda tem o turno do último dia por acabar; nada, se ninguém o tem. */
export const fraseDeQuemSegueNoPosto = (nomes: readonly string[]): string =>
  nomes.length
    ? `${emLista(nomes)} ${nomes.length > 1 ? 'seguem' : 'segue'} no posto e no relógio até acabar o turno de hoje.`
    : ''

/** O que a saída desligou, e o que a pessoa ainda tem. */
export function avisoDaSaida(
  nome: string,
  { escalas, biometrias, segueNoPosto, bens, material, carros, papeis }: SaidaDaPessoa,
): AvisoDaAcao {
  const [primeiroNome = ''] = (nome || 'Colaborador').trim().split(/\s+/)
  const feito = segueNoPosto
    ? `Desligamento registrado. ${fraseDeQuemSegueNoPosto([primeiroNome])}`
    : `${primeiroNome}: desligamento concluído — ${escalas} escala(s) e ${biometrias} rosto(s) desativados.`
  // A zero count, a false condition and an empty phrase are all dropped, so only real pending
  // matters remain.
  const falta = [
    bens && `${bens} equipamento(s) seguem com a pessoa — registre a devolução no Patrimônio.`,
    material.length > 0 && `Por devolver no Almoxarifado: ${emLista(material)}.`,
    fraseDosCarros(primeiroNome, carros),
    fraseDeQuemAindaEntra(primeiroNome, papeis),
  ].filter(Boolean)
  // The 'error' type marks something left to do; the employment has still been ended.
  if (!falta.length) return { texto: feito, tipo: 'success' }
  return { texto: `${feito} ATENÇÃO: ${falta.join(' ')}`, tipo: 'error' }
}
