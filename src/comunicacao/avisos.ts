/*
 * Declares the notices as plain data, with the channels, area and recipient of each, and registers
 * their type under `comunicacao` in the shared `AvisosDasSalas` interface. The array is the source
 * and the interface derives from it, so a new entry reaches the type without a second edit.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

/**
 * `as const` keeps ids and channels as literal types, while `satisfies` still checks the shape; an
 * annotation would widen them.
 */
export const avisos = [
  {
    id: 'sistema.teste-de-conexao',
    nome: 'Teste de conexão',
    descricao: 'A carta com que se confere uma conta de e-mail.',
    destinatario: 'Quem pediu o teste',
    area: 'sistema',
    canais: ['email'],
    obrigatorio: true,
  },
  {
    id: 'sistema.limite-de-emails',
    nome: 'Os e-mails do dia acabaram',
    descricao:
      'Quando a empresa já mandou o que cabe num dia na conta do sistema, uma vez; o resto sai no dia seguinte.',
    destinatario: 'Os administradores',
    area: 'sistema',
    canais: ['email'],
    noLimiteDoDia: 'fora',
    obrigatorio: true,
  },
  {
    id: 'pessoas.documento-vencendo',
    nome: 'Documento vencendo',
    descricao: 'A CNV, o curso de atualização ou o ASO que está para vencer, todo dia às 8h20.',
    destinatario: 'O colaborador',
    area: 'pessoas',
    canais: ['email', 'whatsapp'],
    detalhes: { tela: 'canais-comunicacao', rotulo: 'Canais de envio' },
    interruptor: { doc: 'canais', campo: 'docVencendo.ativo', desligadoSemEle: true },
    chaveWhatsapp: 'documento_vencendo',
    modeloWhatsapp: {
      nome: 'documento_vencendo',
      categoria: 'UTILITY',
      corpo:
        'Olá, {{1}}! O seu documento "{{2}}" vence em {{3}}. Procure o RH para renovar a tempo e continuar na escala.',
      exemplos: ['Ana', 'CNV', '15/03/2027'],
    },
  },
] as const satisfies readonly AvisoDoSistema[]

/**
 * Merges into the imported module's interface; types only, nothing runs.
 */
declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    comunicacao: typeof avisos
  }
}
