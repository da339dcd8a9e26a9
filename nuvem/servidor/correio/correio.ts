import { isIP } from 'node:net'
import addressparser from 'nodemailer/lib/addressparser'
import { ErroDaNuvem } from '../../comum/erros'
import { type Ajustes, naoConfigurado } from '../ajustes'
import type { Alertas, OrigemDoAlerta } from '../alertas'
import { rastroDoErro } from '../falhas'
import { ehDaInternet } from '../saida/enderecosDeDentro'
import type { Saida } from '../saida/saida'
import { type Carta, type DeQuem, experimentarSmtp, falarComSmtp, type LigacaoSmtp, type RespostaDoSmtp } from './smtp'

/** A conta de um cliente no serviço de e-mail dele. */
export interface ContaDeEnvio {
  host: string
  porta: number
  usuario: string
  senha: string
  /** De quem a carta é. */
  nome: string
  email: string
  responderPara?: string
}

const REMETENTE = 'EMAIL_REMETENTE'
const SERVIDOR = 'SMTP_URL'
const PORTA_CIFRADA = 465
const ORIGEM: OrigemDoAlerta = { especie: 'correio', nome: 'servidor' }

export const MOTIVOS_DO_CORREIO = {
  recusada: 'o servidor de e-mail recusou a mensagem',
  adiada: 'o servidor de e-mail pediu para tentar mais tarde',
  'sem-resposta': 'o servidor de e-mail não respondeu',
  incerta: 'o servidor de e-mail não confirmou o envio',
}

/**
 * Entrega cartas por SMTP: pela conta que se der ou, sem ela, pela do próprio servidor, a do ajuste SMTP_URL
 * ("smtps://usuario:senha@servidor:465").
 */
export class Correio {
  readonly configurado: boolean
  /** De onde saem as cartas da conta do servidor. */
  readonly remetente: string
  readonly #variaveis: Ajustes['variaveis']

  constructor(
    private readonly saida: Saida,
    { variaveis }: Pick<Ajustes, 'variaveis'>,
    private readonly aoFalhar: (erro: string) => void,
    private readonly alertas?: Pick<Alertas, 'levantar' | 'resolver'>,
  ) {
    this.#variaveis = variaveis
    this.remetente = variaveis[REMETENTE] ?? ''
    this.configurado = Boolean(variaveis[SERVIDOR] && this.remetente)
  }

  /** As cartas da plataforma. As de um ambiente saem por `enviarAviso`, que conhece as contas e os ajustes dele. */
  async enviar(carta: Carta): Promise<void> {
    if (!this.configurado) throw naoConfigurado('O envio de e-mail', this.#variaveis[SERVIDOR] ? REMETENTE : SERVIDOR)
    const { situacao } = await this.tentar(carta)
    if (situacao !== 'aceita')
      throw new ErroDaNuvem('failed-precondition', `Falha ao enviar o e-mail: ${MOTIVOS_DO_CORREIO[situacao]}.`)
  }

  /**
   * Uma tentativa só. Não lança. Pela conta do servidor, `emNomeDe` é o nome que quem recebe lê no lugar do remetente, com o
   * endereço de sempre.
   */
  async tentar(carta: Carta, conta?: ContaDeEnvio, emNomeDe?: string): Promise<RespostaDoSmtp> {
    const resposta = conta
      ? await this.#pelaConta(carta, conta)
      : await falarComSmtp({ url: this.#variaveis[SERVIDOR] }, this.#deQuem(emNomeDe), carta)
    if (resposta.situacao !== 'aceita') this.aoFalhar(rastroDoErro(resposta.erro))
    // A conta de um cliente é ele que a conserta: a Central de Comunicação mostra-lhe como ela está.
    if (!conta) await this.#alertar(resposta)
    return resposta
  }

  #deQuem(nome: string | undefined): DeQuem {
    // O ajuste pode trazer um nome dele: "Sistema <sistema@…>".
    const [remetente] = addressparser(this.remetente, { flatten: true })
    return nome && remetente?.address ? { name: nome, address: remetente.address } : this.remetente
  }

  async #alertar(resposta: RespostaDoSmtp): Promise<void> {
    if (resposta.situacao === 'aceita') await this.alertas?.resolver(ORIGEM, '')
    // Uma carta recusada, ou adiada, pode ser só um endereço errado; sem resposta, não sai nenhuma.
    else if (resposta.situacao !== 'incerta')
      await this.alertas?.levantar(
        ORIGEM,
        '',
        resposta.erro,
        resposta.situacao === 'sem-resposta' ? 'critico' : 'atencao',
      )
  }

  /** Entra na conta, sem mandar nada; lança o que o servidor dela responder. */
  async experimentar(conta: ContaDeEnvio): Promise<void> {
    await experimentarSmtp(await this.#ligacaoDe(conta))
  }

  async #pelaConta(carta: Carta, conta: ContaDeEnvio): Promise<RespostaDoSmtp> {
    try {
      const responderPara = carta.responderPara ?? conta.responderPara
      const remetente = { name: conta.nome, address: conta.email }
      return await falarComSmtp(await this.#ligacaoDe(conta), remetente, { ...carta, responderPara })
    } catch (erro) {
      return { situacao: 'sem-resposta', erro }
    }
  }

  async #ligacaoDe({ host, porta, usuario, senha }: ContaDeEnvio): Promise<LigacaoSmtp> {
    const endereco = await this.saida.resolver(host).catch((erro: ErroDaNuvem) => {
      const oQue = erro.code === 'invalid-argument' ? 'Endereço não permitido' : 'Não encontrei o servidor'
      throw new ErroDaNuvem(erro.code, `${oQue}: ${erro.message}`)
    })
    return {
      host: endereco,
      port: porta,
      secure: porta === PORTA_CIFRADA,
      // Pela internet, a senha só vai cifrada.
      requireTLS: ehDaInternet(endereco),
      // A conexão vai ao endereço conferido; o certificado é o do nome.
      tls: isIP(host) ? {} : { servername: host },
      auth: { user: usuario, pass: senha },
    }
  }
}
