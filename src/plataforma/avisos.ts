/*
 * Lists the two e-mail notices of the implantation forms and registers their exact types with the
 * shared notice catalogue.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

/**
 * `as const` keeps the ids as literal types, while `satisfies` still checks the shape.
 */
export const avisos = [
  {
    id: 'plataforma.codigo-da-implantacao',
    nome: 'Código do formulário de implantação',
    descricao: 'Os números que provam o e-mail de quem responde as áreas com CPF, salário ou saldo.',
    destinatario: 'Quem responde a implantação',
    area: 'sistema',
    canais: ['email'],
    provaOEndereco: true,
    noLimiteDoDia: 'fora',
    obrigatorio: true,
  },
  {
    id: 'plataforma.lembrete-da-implantacao',
    nome: 'Implantação parada',
    descricao: 'Lembra quem ficou de responder, uma vez, quando nada anda há três dias úteis.',
    destinatario: 'O responsável por cada link da implantação',
    area: 'sistema',
    canais: ['email'],
    noLimiteDoDia: 'fora',
  },
] as const satisfies readonly AvisoDoSistema[]

/**
 * Declaration merging: this adds a `plataforma` key to an interface declared elsewhere, with no
 * effect at run time.
 */
declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    plataforma: typeof avisos
  }
}
