/*
 * Declares the field-service screens as plain data, with role sets that vary by screen. The key
 * 'chamados' also appears in telasPortal, there for SO_CLIENTE and in another section, so the two
 * entries share one key.
 */
import { CAMPO, NA_RUA, SO_ADMIN, SUPERVISAO } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasServicosDeCampo: readonly DefinicaoDeTela[] = [
  { key: 'visitas', rotulo: 'Visitas / Rotas', secao: 'operacoes', roles: CAMPO, colecoes: ['rotas_visitas'] },
  { key: 'tarefas', rotulo: 'Checklists', secao: 'operacoes', roles: NA_RUA, colecoes: ['checklists'] },
  {
    key: 'ordens-servico',
    rotulo: 'Ordens de serviço',
    secao: 'operacoes',
    roles: CAMPO,
    colecoes: ['ordens_servico'],
  },
  { key: 'chamados', rotulo: 'Chamados', secao: 'operacoes', roles: CAMPO },
  {
    key: 'minha-rota',
    rotulo: 'Minha rota de visitas',
    secao: 'autoatendimento',
    roles: SUPERVISAO,
    escondidaDe: SO_ADMIN,
  },
]
