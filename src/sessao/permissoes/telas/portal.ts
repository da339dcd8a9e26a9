/*
 * Declares the self-service screens, the client portal screens and the ones used to run the
 * portal, as one flat list. Most client portal screens come from a helper that produces a pair of
 * entries per screen, and the spreads put those pairs in the list.
 */
import {
  CAMPO,
  CONTAS_E_OPERACAO,
  DINHEIRO,
  DP,
  QUEM_BATE_PONTO,
  SO_ADMIN,
  SO_CLIENTE,
  SO_COLABORADOR,
} from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * Both entries carry the same key, so a key alone does not identify an entry. With
 * 'portal-financeiro', the first gives SO_CLIENTE the menu item and the second gives DINHEIRO the
 * same screen with foraDoMenu set.
 */
const doCliente = (key: string, rotulo: string, daEquipe: DefinicaoDeTela['roles']): DefinicaoDeTela[] => [
  { key, rotulo, secao: 'portal-cliente', roles: SO_CLIENTE },
  // A equipe abre a mesma tela pela ficha do cliente, escolhendo de quem.
  { key, rotulo, secao: 'portal-cliente', roles: daEquipe, foraDoMenu: true },
]

export const telasPortal: readonly DefinicaoDeTela[] = [
  { key: 'campo', rotulo: 'App de Campo', secao: 'autoatendimento', roles: QUEM_BATE_PONTO, escondidaDe: SO_ADMIN },
  {
    key: 'meu-holerite',
    daPessoa: true,
    rotulo: 'Meu Holerite',
    secao: 'autoatendimento',
    roles: SO_COLABORADOR,
    escondidaDe: SO_ADMIN,
  },
  {
    key: 'meu-espelho',
    daPessoa: true,
    rotulo: 'Meu espelho',
    secao: 'autoatendimento',
    roles: SO_COLABORADOR,
    escondidaDe: SO_ADMIN,
  },
  {
    key: 'minha-escala',
    daPessoa: true,
    rotulo: 'Minha escala',
    secao: 'autoatendimento',
    roles: SO_COLABORADOR,
    escondidaDe: SO_ADMIN,
  },
  ...doCliente('portal-equipe', 'Equipe nos postos', CAMPO),
  ...doCliente('portal-rondas', 'Rondas e visitas', CAMPO),
  ...doCliente('portal-eventos', 'Meus eventos', CONTAS_E_OPERACAO),
  ...doCliente('portal-financeiro', 'Minhas faturas', DINHEIRO),
  { key: 'chamados', rotulo: 'Meus chamados', secao: 'portal-cliente', roles: SO_CLIENTE },
  { key: 'portal-pedidos', rotulo: 'Pedidos do portal', secao: 'rh', roles: DP, colecoes: ['portal_pedidos'] },
  {
    key: 'portal-colaborador',
    rotulo: 'Acesso dos colaboradores',
    secao: 'rh',
    roles: DP,
    colecoes: ['portal_pessoas'],
  },
  { key: 'aparencia-campo', rotulo: 'Aparência do app de campo', secao: 'administracao', roles: SO_ADMIN },
]
