import { DP, EQUIPE, FOLHA, OPERACAO, QUEM_BATE_PONTO, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

export const telasPonto: readonly DefinicaoDeTela[] = [
  {
    key: 'ponto-celular',
    label: 'Bater ponto',
    secao: 'autoatendimento',
    roles: QUEM_BATE_PONTO,
    escondidaDe: SO_ADMIN,
  },
  { key: 'ponto-tempo-real', label: 'Presença em tempo real', secao: 'ponto', roles: OPERACAO, colecoes: ['pontos'] },
  { key: 'espelho-ponto', label: 'Espelho de ponto', secao: 'ponto', roles: FOLHA, colecoes: ['pontos'] },
  { key: 'ponto-auditoria', label: 'Auditoria do ponto', secao: 'ponto', roles: DP, colecoes: ['pontos'] },
  { key: 'relogio-ponto', label: 'Batidas', secao: 'ponto', roles: OPERACAO, colecoes: ['pontos'] },
  { key: 'presenca-em-lote', label: 'Presença em lote', secao: 'ponto', roles: DP, colecoes: ['pontos'] },
  {
    key: 'dispositivos',
    label: 'Dispositivos de Ponto',
    secao: 'dispositivos',
    roles: OPERACAO,
    colecoes: ['dispositivos'],
  },
  { key: 'aparelhos', label: 'Central de Aparelhos', secao: 'dispositivos', roles: OPERACAO, colecoes: ['aparelhos'] },
  { key: 'downloads', label: 'Central de Downloads', secao: 'dispositivos', roles: EQUIPE },
  {
    key: 'lab-face',
    label: 'Laboratório do rosto',
    secao: 'dispositivos',
    roles: SO_ADMIN,
    apenasComConcessao: true,
    colecoes: ['biometria'],
  },
  { key: 'alertas-bateria', label: 'Alertas de Bateria', secao: 'administracao', roles: SO_ADMIN },
]
