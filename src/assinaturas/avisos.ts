/*
 * Declares the notices of the signing area as one constant list: the link, the reminder, the code,
 * the final copy and the refusal. Shared fields are spread in first and each entry adds its own
 * channels, texts and WhatsApp template. The type of the list is then merged into the notice
 * registry's interface, so the types follow whatever is written here.
 */
import type { AvisoDoSistema } from '@/data/salas/aviso'

const COMUM = { area: 'assinaturas', detalhes: { tela: 'assinaturas', rotulo: 'Documentos para assinar' } } as const
/**
 * Spread before an entry's own fields, so an entry may still override what comes from here.
 */
const DE_QUEM_ASSINA = { ...COMUM, destinatario: 'Quem assina' } as const

/** O endereço do link, a partir do público do sistema. */
const botao = { texto: 'Abrir o documento', endereco: '/assinatura/', exemplo: 'alfa/a1b2c3' }

/**
 * Examples follow the placeholder numbers, not their place in the sentence. The reminder cites
 * {{3}} before {{2}}, yet its examples stay in the order person, sender, document, deadline. The
 * const assertion keeps ids and channels as literal types, while satisfies still checks each
 * entry's shape.
 */
export const avisos = [
  {
    ...DE_QUEM_ASSINA,
    id: 'assinaturas.link',
    nome: 'Link para assinar',
    descricao: 'O link de cada pessoa, quando chega a vez dela.',
    canais: ['email', 'whatsapp'],
    obrigatorio: 'email',
    chaveWhatsapp: 'assinaturas_link',
    modeloWhatsapp: {
      nome: 'assinatura_link',
      categoria: 'UTILITY',
      corpo:
        'Olá, {{1}}! {{2}} enviou para você o documento "{{3}}". Abra pelo botão abaixo e responda até {{4}}. Obrigado!',
      exemplos: ['Ana', 'Alfa Serviços', 'Contrato de trabalho', '15/03/2026'],
      botao,
    },
  },
  {
    ...DE_QUEM_ASSINA,
    id: 'assinaturas.lembrete',
    nome: 'Lembrete para assinar',
    descricao: 'Outro link, a quem ainda não respondeu, das 8h às 20h.',
    canais: ['email', 'whatsapp'],
    obrigatorio: 'email',
    chaveWhatsapp: 'assinaturas_lembrete',
    modeloWhatsapp: {
      nome: 'assinatura_lembrete',
      categoria: 'UTILITY',
      corpo: 'Olá, {{1}}! O documento "{{3}}" ({{2}}) ainda espera a sua resposta. O prazo vai até {{4}}. Obrigado!',
      exemplos: ['Ana', 'Alfa Serviços', 'Contrato de trabalho', '15/03/2026'],
      botao,
    },
  },
  {
    ...DE_QUEM_ASSINA,
    id: 'assinaturas.codigo',
    nome: 'Código para assinar',
    descricao: 'Os números com que a pessoa prova quem é.',
    canais: ['email', 'whatsapp'],
    provaOEndereco: true,
    noLimiteDoDia: 'fora',
    obrigatorio: true,
    chaveWhatsapp: 'assinaturas_codigo',
    modeloWhatsapp: {
      nome: 'assinatura_codigo',
      categoria: 'AUTHENTICATION',
      corpo: '{{1}}',
      exemplos: ['123456'],
    },
    envio: 'critica',
  },
  {
    ...COMUM,
    id: 'assinaturas.copia',
    nome: 'Cópia do documento final',
    descricao: 'O PDF final, a quem respondeu e a quem só recebe a cópia.',
    destinatario: 'Quem assina e os observadores',
    canais: ['email'],
    obrigatorio: 'email',
  },
  {
    ...COMUM,
    id: 'assinaturas.recusa',
    nome: 'Documento recusado ou parado',
    descricao: 'Quem recusou, e por quê; ou quem falta assinar pela empresa e já não entra no sistema.',
    destinatario: 'Quem enviou o documento, ou quem administra',
    canais: ['email'],
  },
] as const satisfies readonly AvisoDoSistema[]

/**
 * Module augmentation: it exists only for the type checker and adds nothing at run time.
 */
declare module '@/data/salas/aviso' {
  interface AvisosDasSalas {
    assinaturas: typeof avisos
  }
}
