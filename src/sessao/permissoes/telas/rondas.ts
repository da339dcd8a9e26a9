/*
 * Declares the patrol and escort screens as plain data, split between those that follow the work
 * of others and the self-service ones for whoever does it.
 */
import { CAMPO, OPERACAO, QUEM_BATE_PONTO, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * The 'minha-' entries go to QUEM_BATE_PONTO but are hidden from SO_ADMIN; 'equipe-mapa' alone
 * here sets somenteQuemLeDados.
 */
export const telasRondas: readonly DefinicaoDeTela[] = [
  {
    key: 'equipe-mapa',
    rotulo: 'Equipe no mapa',
    secao: 'operacoes',
    roles: OPERACAO,
    colecoes: ['equipe_localizacoes'],
    somenteQuemLeDados: true,
  },
  { key: 'rondas', rotulo: 'Rondas', secao: 'operacoes', roles: CAMPO, colecoes: ['rondas'] },
  {
    key: 'acompanhamento-ao-vivo',
    rotulo: 'Acompanhamento ao vivo',
    secao: 'operacoes',
    roles: CAMPO,
    colecoes: ['rondas_execucoes'],
  },
  { key: 'escoltas', rotulo: 'Escoltas', secao: 'operacoes', roles: CAMPO, colecoes: ['escoltas'] },
  { key: 'freelancers', rotulo: 'Freelancers', secao: 'rh', roles: OPERACAO },
  {
    key: 'minha-ronda',
    rotulo: 'Minha Ronda',
    secao: 'autoatendimento',
    roles: QUEM_BATE_PONTO,
    escondidaDe: SO_ADMIN,
  },
  {
    key: 'minha-escolta',
    rotulo: 'Minha escolta',
    secao: 'autoatendimento',
    roles: QUEM_BATE_PONTO,
    escondidaDe: SO_ADMIN,
  },
]
