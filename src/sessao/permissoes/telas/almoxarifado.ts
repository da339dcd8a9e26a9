import { CAMPO, EQUIPE, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasAlmoxarifado: readonly DefinicaoDeTela[] = [
  {
    key: 'almoxarifado',
    label: 'Almoxarifado',
    secao: 'almoxarifado',
    roles: EQUIPE,
    extras: ['Suprimentos'],
    colecoes: ['almox_itens'],
  },
  {
    key: 'equipamentos',
    label: 'Patrimônio',
    secao: 'almoxarifado',
    roles: EQUIPE,
    extras: ['Suprimentos'],
    colecoes: ['ativos'],
  },
  {
    key: 'importacao-bens',
    label: 'Importar bens',
    secao: 'almoxarifado',
    roles: SO_ADMIN,
    extras: ['Suprimentos'],
    colecoes: ['ativos'],
  },
  {
    key: 'auditoria-posto',
    label: 'Auditoria de bens no posto',
    secao: 'almoxarifado',
    roles: CAMPO,
    extras: ['Suprimentos'],
    colecoes: ['ativos'],
  },
  {
    key: 'ler-codigo',
    label: 'Ler código',
    secao: 'almoxarifado',
    roles: CAMPO,
    extras: ['Suprimentos'],
    colecoes: ['ativos'],
  },
]
