import { ErroDaNuvem } from '../../comum/erros'
import { type Ajustes, naoConfigurado } from '../ajustes'
import type { Correio } from '../correio/correio'
import type { Contas } from './contas'

interface PedidoDeConfirmacao {
  voltarPara: string
  origem?: string
  /** A empresa que deu o acesso, se não foi a própria pessoa que pediu o link. */
  quemConvida?: string
}

/** Manda o link que prova que o e-mail da conta é de quem a usa. */
export class Confirmacao {
  constructor(
    private readonly contas: Contas,
    private readonly correio: Correio,
    private readonly ajustes: Pick<Ajustes, 'enderecoPublico' | 'origens'>,
    private readonly destinoSeguro: (pedido: string) => string,
  ) {}

  /** Sem correio, ou sem o endereço a que o link leva, ninguém prova nada. */
  get configurada(): boolean {
    return this.correio.configurado && !!this.ajustes.enderecoPublico
  }

  async enviar(uid: string, { voltarPara, origem, quemConvida }: PedidoDeConfirmacao): Promise<void> {
    const site = this.siteConhecido(origem)
    if (!this.correio.configurado) throw naoConfigurado('O envio de e-mail', 'SMTP_URL')
    const { codigo, email } = await this.contas.codigoDeConfirmacao(uid, !!quemConvida)
    const link = `${site}/confirmar-email?${new URLSearchParams({ c: codigo, v: this.destinoSeguro(voltarPara) })}`
    await this.correio.enviar({
      para: email,
      assunto: 'Confirme o seu e-mail',
      texto: [
        ...(quemConvida ? [`A ${quemConvida} criou um acesso para você.`] : []),
        'Para confirmar que este e-mail é seu, abra o link abaixo. Ele vale por três dias.',
        link,
        quemConvida
          ? 'Depois, entre com este e-mail e a senha que lhe deram. Se você não esperava este acesso, ignore esta mensagem.'
          : 'Se não foi você quem pediu, ignore esta mensagem.',
      ].join('\n\n'),
    })
  }

  /** O código nunca vai para um endereço que não seja deste sistema, peça quem pedir. */
  private siteConhecido(origem: string | undefined): string {
    const { enderecoPublico, origens } = this.ajustes
    if (!enderecoPublico) throw naoConfigurado('O endereço público do sistema', 'ENDERECO_PUBLICO')
    if (!origem || origem === enderecoPublico) return enderecoPublico
    if (origens.includes(origem)) return origem
    throw new ErroDaNuvem('invalid-argument', 'Este endereço não é do sistema.')
  }
}
