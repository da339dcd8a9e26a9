import { CAMPO, OPERACAO, QUEM_BATE_PONTO, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasRondas: readonly DefinicaoDeTela[] = [
  {
    key: 'equipe-mapa',
    label: 'Equipe no mapa',
    secao: 'operacoes',
    roles: OPERACAO,
    colecoes: ['equipe_localizacoes'],
    somenteQuemLeDados: true,
  },
  { key: 'rondas', label: 'Rondas', secao: 'operacoes', roles: CAMPO, colecoes: ['rondas'] },
  {
    key: 'acompanhamento-ao-vivo',
    label: 'Acompanhamento ao vivo',
    secao: 'operacoes',
    roles: CAMPO,
    colecoes: ['rondas_execucoes'],
  },
  { key: 'escoltas', label: 'Escoltas', secao: 'operacoes', roles: CAMPO, colecoes: ['escoltas'] },
  { key: 'freelancers', label: 'Freelancers', secao: 'rh', roles: OPERACAO },
  { key: 'minha-ronda', label: 'Minha Ronda', secao: 'autoatendimento', roles: QUEM_BATE_PONTO, escondidaDe: SO_ADMIN },
  {
    key: 'minha-escolta',
    label: 'Minha escolta',
    secao: 'autoatendimento',
    roles: QUEM_BATE_PONTO,
    escondidaDe: SO_ADMIN,
  },
]
