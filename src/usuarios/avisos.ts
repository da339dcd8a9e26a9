/*
 * Declares two mandatory e-mail notices about account access: one for a login e-mail that changed,
 * one for a password reset by an administrator. `as const satisfies` checks the shape yet keeps
 * the literal ids, and the module augmentation publishes that exact tuple type under `usuarios`.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

export const avisos = [
  {
    id: 'usuarios.email-de-acesso-mudou',
    nome: 'O e-mail com que a pessoa entra mudou',
    descricao: 'Ao e-mail que deixou de entrar: quem o perdeu sem o ter pedido fica sabendo.',
    destinatario: 'Quem entrava com ele',
    area: 'sistema',
    canais: ['email'],
    provaOEndereco: true,
    noLimiteDoDia: 'a-parte',
    obrigatorio: true,
  },
  {
    id: 'usuarios.senha-redefinida',
    nome: 'Senha redefinida por um administrador',
    descricao: 'A quem é a conta: outra pessoa sabe a senha com que se entra nela.',
    destinatario: 'A pessoa',
    area: 'sistema',
    canais: ['email'],
    provaOEndereco: true,
    noLimiteDoDia: 'a-parte',
    obrigatorio: true,
  },
] as const satisfies readonly AvisoDoSistema[]

declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    usuarios: typeof avisos
  }
}
