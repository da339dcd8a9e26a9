/*
 * Lists the time-clock and device screens as plain data, each tying a key and label to a menu
 * section, a role set and, for some, the collections it works on. Nothing is decided here: the
 * role sets come from '../conjuntos', which the sibling lists share, so changing a set there moves
 * screens in several lists.
 */
import { DP, EQUIPE, FOLHA, OPERACAO, QUEM_BATE_PONTO, SO_ADMIN } from '../conjuntos'
import type { DefinicaoDeTela } from './definicao'

/**
 * Read roles together with the flags: 'ponto-celular' names SO_ADMIN in escondidaDe, and
 * 'lab-face' pairs SO_ADMIN with apenasComConcessao.
 */
export const telasPonto: readonly DefinicaoDeTela[] = [
  {
    key: 'ponto-celular',
    daPessoa: true,
    rotulo: 'Bater ponto',
    secao: 'autoatendimento',
    roles: QUEM_BATE_PONTO,
    escondidaDe: SO_ADMIN,
  },
  { key: 'ponto-tempo-real', rotulo: 'Presença em tempo real', secao: 'ponto', roles: OPERACAO, colecoes: ['pontos'] },
  { key: 'espelho-ponto', rotulo: 'Espelho de ponto', secao: 'ponto', roles: FOLHA, colecoes: ['pontos'] },
  { key: 'ponto-auditoria', rotulo: 'Auditoria do ponto', secao: 'ponto', roles: DP, colecoes: ['pontos'] },
  { key: 'relogio-ponto', rotulo: 'Batidas', secao: 'ponto', roles: OPERACAO, colecoes: ['pontos'] },
  { key: 'presenca-em-lote', rotulo: 'Presença em lote', secao: 'ponto', roles: DP, colecoes: ['pontos'] },
  {
    key: 'dispositivos',
    rotulo: 'Dispositivos de Ponto',
    secao: 'dispositivos',
    roles: OPERACAO,
    colecoes: ['dispositivos'],
  },
  { key: 'aparelhos', rotulo: 'Central de Aparelhos', secao: 'dispositivos', roles: OPERACAO, colecoes: ['aparelhos'] },
  { key: 'downloads', rotulo: 'Central de Downloads', secao: 'dispositivos', roles: EQUIPE },
  {
    key: 'lab-face',
    rotulo: 'Laboratório do rosto',
    secao: 'dispositivos',
    roles: SO_ADMIN,
    apenasComConcessao: true,
    colecoes: ['biometria'],
  },
  { key: 'alertas-bateria', rotulo: 'Alertas de Bateria', secao: 'administracao', roles: SO_ADMIN },
]
