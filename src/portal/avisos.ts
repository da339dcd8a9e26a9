/*
 * Declares the notices that concern the employee portal, with their recipients, channels and
 * sending rules, and adds their type to the system-wide registry. Sending code refers to a notice
 * by its id: the trigger that watches for new passwords uses 'pessoas.senha-do-portal', so
 * renaming an id here means changing it there too.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

/**
 * `as const` keeps ids and channels as exact literals, while `satisfies` still checks the shape
 * without widening them. In the WhatsApp template, {{1}}, {{2}} and {{3}} stand for name, moment
 * and means, the same order as the trigger's `valores` and the `exemplos`; reordering one without
 * the others would put the wrong words in the message.
 */
export const avisos = [
  {
    id: 'pessoas.codigo-do-portal',
    nome: 'Código para criar a senha do portal',
    descricao: 'Os números que provam o e-mail da ficha a quem faz o primeiro acesso ao portal ou esqueceu a senha.',
    destinatario: 'O colaborador',
    area: 'pessoas',
    canais: ['email'],
    provaOEndereco: true,
    noLimiteDoDia: 'fora',
    obrigatorio: true,
  },
  {
    id: 'pessoas.senha-do-portal',
    nome: 'Senha do portal criada',
    descricao:
      'Cada vez que se cria uma senha do portal: quem não a criou fica sabendo de que outra pessoa entra por si.',
    destinatario: 'O colaborador',
    area: 'pessoas',
    canais: ['email', 'whatsapp'],
    provaOEndereco: true,
    noLimiteDoDia: 'a-parte',
    obrigatorio: true,
    chaveWhatsapp: 'senha_do_portal',
    modeloWhatsapp: {
      nome: 'senha_do_portal',
      categoria: 'UTILITY',
      corpo:
        'Olá, {{1}}! A senha do seu Portal do Colaborador foi criada em {{2}}, {{3}}. Se não foi você, fale já com a empresa.',
      exemplos: ['Ana', '15/03/2027 às 10:20', 'pelo link que Rita Alves gerou'],
    },
  },
  {
    id: 'pessoas.email-do-portal-mudou',
    nome: 'O e-mail da ficha de quem tem o portal mudou',
    descricao: 'Ao e-mail que a ficha tinha: por ele se criava a senha, e quem não pediu a mudança fica sabendo.',
    destinatario: 'O colaborador',
    area: 'pessoas',
    canais: ['email'],
    provaOEndereco: true,
    noLimiteDoDia: 'a-parte',
    obrigatorio: true,
  },
  {
    id: 'pessoas.pedido-do-portal-vencido',
    nome: 'Pedido do portal sem resposta',
    descricao: 'O pedido de um colaborador que passou do prazo, uma vez só, nos dias úteis às 8h.',
    destinatario: 'Os administradores, onde se escolheu quem decide; senão, quem responde aos pedidos',
    area: 'pessoas',
    canais: ['email'],
    detalhes: { tela: 'portal-pedidos', rotulo: 'Pedidos do portal' },
  },
] as const satisfies readonly AvisoDoSistema[]

/**
 * Extends the interface declared in that module instead of replacing it. This works because the
 * import above makes this a module; the key `portal` must not be taken there with another type.
 */
declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    /**
     * Taken from the array itself, so a notice added above enters the registry's type with no edit
     * here.
     */
    portal: typeof avisos
  }
}
