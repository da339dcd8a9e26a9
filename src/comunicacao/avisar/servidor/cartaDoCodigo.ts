import { minutosDoCodigo } from '@nuvem/servidor/codigos'
import type { Carta } from '@nuvem/servidor/correio/smtp'

/** O código só vai no texto: o assunto aparece na tela bloqueada do telefone e fica no histórico. */
export const cartaDoCodigo = (codigo: string, { empresa, paraQue }: { empresa: string; paraQue: string }) =>
  ({
    assunto: `${empresa}: o seu código`,
    texto: [
      `O seu código para ${paraQue} é:`,
      codigo,
      `Ele vale por ${minutosDoCodigo(codigo)} minutos. Não o passe a ninguém: quem trabalha na ${empresa} nunca o pede.`,
      'Se não foi você quem pediu, ignore esta mensagem.',
    ].join('\n\n'),
  }) satisfies Omit<Carta, 'para'>
