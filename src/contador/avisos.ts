/*
 * Declares the e-mail notice that invites an outside accountant and registers its type with the
 * system's notices.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'

export const avisos = [
  {
    id: 'sistema.convite-do-contador',
    nome: 'Convite ao contador',
    descricao: 'O link com que o contador de fora entra na central dele.',
    destinatario: 'O contador convidado',
    area: 'sistema',
    canais: ['email'],
    provaOEndereco: true,
    detalhes: { tela: 'central-contador', rotulo: NOME_DA_CENTRAL_CONTABIL },
  },
] as const satisfies readonly AvisoDoSistema[]

/**
 * Merges into the shared interface at type level. `as const satisfies` above checks the shape yet
 * keeps the literal id.
 */
declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    contador: typeof avisos
  }
}
