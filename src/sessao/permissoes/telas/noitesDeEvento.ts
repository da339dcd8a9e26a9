/*
 * Declares the event-night screens: a fixed set written by hand, followed by one screen for each
 * tab in abasDoAppDeEventos. The tabs share defaults, and daAba adjusts those that differ.
 */
import { abasDoAppDeEventos } from '../abas'
import { CAMPO, DINHEIRO, EQUIPE, OPERACAO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

// O link por ordem de chegada ocupa a vaga sozinho e o BI mostra dinheiro: nenhum dos dois vem com o papel.
const daAba: Record<string, Partial<DefinicaoDeTela>> = {
  'eventos-campo': { foraDoMenu: false },
  'eventos-campo-ordem-chegada': { apenasComConcessao: true },
  'eventos-campo-bi': { roles: DINHEIRO, colecoes: ['eventos_valores'], somenteQuemLeDados: true },
}

/**
 * The spread of daAba[key] comes last so that it wins over the defaults. 'eventos-campo-bi' thus
 * swaps CAMPO for DINHEIRO but keeps foraDoMenu true, while 'eventos-campo' turns it off and gets
 * listed. A tab without an adjustment spreads undefined, which adds nothing.
 */
export const telasNoitesDeEvento: readonly DefinicaoDeTela[] = [
  { key: 'eventos-aovivo', rotulo: 'Eventos ao vivo', secao: 'eventos', roles: EQUIPE, colecoes: ['eventos'] },
  { key: 'eventos-checkin', rotulo: 'Check-in do evento', secao: 'eventos', roles: OPERACAO, colecoes: ['eventos'] },
  {
    key: 'eventos-portaria',
    rotulo: 'Portaria dos fornecedores',
    secao: 'eventos',
    roles: OPERACAO,
    colecoes: ['terceiros_acessos'],
  },
  {
    key: 'eventos-aparelhos',
    rotulo: 'Aparelhos de Check-in',
    secao: 'eventos',
    roles: OPERACAO,
    colecoes: ['dispositivos'],
  },
  {
    key: 'eventos-financeiro',
    rotulo: 'Financeiro dos Eventos',
    secao: 'eventos',
    roles: DINHEIRO,
    colecoes: ['eventos_valores'],
    somenteQuemLeDados: true,
  },
  ...abasDoAppDeEventos.map(
    ({ key, rotulo }): DefinicaoDeTela => ({
      key,
      rotulo: key === 'eventos-campo' ? 'App de eventos' : rotulo,
      secao: 'eventos',
      roles: CAMPO,
      foraDoMenu: true,
      ...daAba[key],
    }),
  ),
]
