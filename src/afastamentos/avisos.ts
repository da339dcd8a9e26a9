/*
 * Lists the notices of this area as a constant checked against AvisoDoSistema, and merges its
 * literal type into the shared AvisosDasSalas interface under the key afastamentos.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

export const avisos = [
  {
    id: 'pessoas.ainda-entra-no-sistema',
    nome: 'Quem saiu da empresa e ainda entra no sistema',
    descricao: 'Na manhã depois do último dia, a conta do escritório que ficou ligada; uma vez só.',
    destinatario: 'Os administradores',
    area: 'pessoas',
    canais: ['email'],
    detalhes: { tela: 'usuarios', rotulo: 'Usuários' },
  },
] as const satisfies readonly AvisoDoSistema[]

declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    afastamentos: typeof avisos
  }
}
