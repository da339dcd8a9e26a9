import { CAMPO, DINHEIRO, EQUIPE, OPERACAO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasEventos: readonly DefinicaoDeTela[] = [
  { key: 'eventos', label: 'Eventos', secao: 'eventos', roles: EQUIPE, colecoes: ['eventos'] },
  { key: 'eventos-locais', label: 'Casas', secao: 'eventos', roles: EQUIPE, colecoes: ['eventos_locais'] },
  { key: 'eventos-clientes', label: 'Contratantes', secao: 'eventos', roles: EQUIPE, colecoes: ['eventos_clientes'] },
  {
    key: 'eventos-precos',
    label: 'Tabela de preços',
    secao: 'eventos',
    roles: DINHEIRO,
    colecoes: ['eventos_precos'],
    somenteQuemLeDados: true,
  },
  { key: 'prestadores', label: 'Prestadores', secao: 'eventos', roles: EQUIPE, colecoes: ['prestadores'] },
  {
    key: 'eventos-fornecedores',
    label: 'Fornecedores do evento',
    secao: 'eventos',
    roles: EQUIPE,
    colecoes: ['terceiros'],
  },
  { key: 'eventos-rotas', label: 'Rotas da noite', secao: 'eventos', roles: CAMPO, colecoes: ['eventos_rotas'] },
  { key: 'eventos-links', label: 'Links de eventos', secao: 'eventos', roles: EQUIPE },
  { key: 'eventos-mensagens', label: 'Cargos & Mensagens', secao: 'eventos', roles: OPERACAO },
]
