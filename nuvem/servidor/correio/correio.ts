import { caminhoDaColecao } from '../../comum/caminhos'
import { ErroDaNuvem } from '../../comum/erros'
import { type Ajustes, naoConfigurado } from '../ajustes'
import type { Banco } from '../banco'
import { rastroDoErro } from '../falhas'
import { resumoDe } from '../segredos'
import { type Carta, falarComSmtp, type RespostaDoSmtp } from './smtp'

/** Pronto para ser guardado no registro que mostra se o aviso saiu. */
export type DesfechoDoEnvio = { ok: true } | { ok: false; motivo: string }

const REMETENTE = 'EMAIL_REMETENTE'
const SERVIDOR = 'SMTP_URL'
const ENVIADAS = 'cartas_enviadas'

const MOTIVOS = {
  recusada: 'o servidor de e-mail recusou a mensagem',
  'sem-resposta': 'o servidor de e-mail não respondeu',
  incerta: 'o servidor de e-mail não confirmou o envio',
}

const falhou = (motivo: string): DesfechoDoEnvio => ({ ok: false, motivo })

/** Fala SMTP com o servidor do ajuste SMTP_URL ("smtps://usuario:senha@servidor:465"). */
export class Correio {
  readonly configurado: boolean
  readonly #variaveis: Ajustes['variaveis']

  constructor(
    private readonly banco: Banco,
    { variaveis }: Pick<Ajustes, 'variaveis'>,
    private readonly aoFalhar: (erro: string) => void,
  ) {
    this.#variaveis = variaveis
    this.configurado = Boolean(variaveis[SERVIDOR] && variaveis[REMETENTE])
  }

  /** Para quem espera na tela: lança o porquê quando ninguém recebeu; se alguém recebeu, diz quem ficou de fora. */
  async enviar(carta: Carta): Promise<{ recusados: string[] }> {
    if (!this.configurado) throw naoConfigurado('O envio de e-mail', this.#variaveis[SERVIDOR] ? REMETENTE : SERVIDOR)
    const resposta = await this.#falar(carta)
    if (resposta.situacao === 'aceita') return { recusados: resposta.recusados }
    throw new ErroDaNuvem('failed-precondition', `Falha ao enviar o e-mail: ${MOTIVOS[resposta.situacao]}.`)
  }

  /**
   * Para rotinas e gatilhos, que se repetem: de cada `chave` do ambiente sai uma carta só. A que certamente não saiu pode
   * ser tentada de novo; na dúvida, não se repete.
   */
  async enviarUmaVez(ambiente: string, chave: string, carta: Carta): Promise<DesfechoDoEnvio> {
    const caminho = `${caminhoDaColecao(ambiente, ENVIADAS)}/c${resumoDe(chave)}`
    const impedimento = this.#impedimento(carta)
    const semEnviar = await this.banco.transacao(async t => {
      const reservada = await t.ler<{ saiu: boolean }>(caminho)
      if (reservada) return reservada.saiu ? ({ ok: true } as const) : falhou(MOTIVOS.incerta)
      if (impedimento) return falhou(impedimento)
      t.gravar(caminho, { saiu: false, em: new Date() })
      return null
    })
    if (semEnviar) return semEnviar

    const { situacao } = await this.#falar(carta)
    if (situacao === 'aceita') {
      await this.banco.atualizar(caminho, { saiu: true })
      return { ok: true }
    }
    if (situacao !== 'incerta') await this.banco.apagar(caminho)
    return falhou(MOTIVOS[situacao])
  }

  #impedimento({ para }: Carta): string | null {
    if (![para].flat().some(endereco => endereco.trim())) return 'sem-email'
    return this.configurado ? null : 'não configurado'
  }

  async #falar(carta: Carta): Promise<RespostaDoSmtp> {
    const resposta = await falarComSmtp(this.#variaveis[SERVIDOR]!, this.#variaveis[REMETENTE]!, carta)
    if (resposta.situacao !== 'aceita') this.aoFalhar(rastroDoErro(resposta.erro))
    return resposta
  }
}
