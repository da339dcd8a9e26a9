/*
 * Declares the screens that prepare events: the events themselves, venues, contractors, prices,
 * providers, suppliers and routes. In the menu section they come before the event-night screens,
 * which the registry lists next.
 */
import { CAMPO, DINHEIRO, EQUIPE, OPERACAO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * The price table is the only one here that stays closed to roles that don't read its collection,
 * even when granted. Links and messages declare no collection.
 */
export const telasEventos: readonly DefinicaoDeTela[] = [
  { key: 'eventos', rotulo: 'Eventos', secao: 'eventos', roles: EQUIPE, colecoes: ['eventos'] },
  { key: 'eventos-locais', rotulo: 'Casas', secao: 'eventos', roles: EQUIPE, colecoes: ['eventos_locais'] },
  { key: 'eventos-clientes', rotulo: 'Contratantes', secao: 'eventos', roles: EQUIPE, colecoes: ['eventos_clientes'] },
  {
    key: 'eventos-precos',
    rotulo: 'Tabela de preços',
    secao: 'eventos',
    roles: DINHEIRO,
    colecoes: ['eventos_precos'],
    somenteQuemLeDados: true,
  },
  { key: 'prestadores', rotulo: 'Prestadores', secao: 'eventos', roles: EQUIPE, colecoes: ['prestadores'] },
  {
    key: 'eventos-fornecedores',
    rotulo: 'Fornecedores do evento',
    secao: 'eventos',
    roles: EQUIPE,
    colecoes: ['terceiros'],
  },
  { key: 'eventos-rotas', rotulo: 'Rotas da noite', secao: 'eventos', roles: CAMPO, colecoes: ['eventos_rotas'] },
  { key: 'eventos-links', rotulo: 'Links de eventos', secao: 'eventos', roles: EQUIPE },
  { key: 'eventos-mensagens', rotulo: 'Cargos & Mensagens', secao: 'eventos', roles: OPERACAO },
]
