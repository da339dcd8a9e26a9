import type { Banco, Registro } from './banco'
import type { Espelhos } from './espelhos'
import { rastroDoErro } from './falhas'

const COLECAO = 'plataforma_alertas'
const MAIOR_ERRO = 500
/** A rotina de todo minuto que continua falhando não grava a todo minuto que continua. */
const ENTRE_REPETICOES_MS = 5 * 60_000

export interface OrigemDoAlerta {
  especie: 'rotina' | 'gatilho' | 'correio'
  /** Qual rotina, ou qual gatilho. */
  nome: string
}

/** O que falhou no servidor e pede alguém. Sem `resolvidoEm`, ainda falha. */
export interface AlertaDaPlataforma extends OrigemDoAlerta {
  gravidade: 'critico' | 'atencao'
  erro: string
  /** Onde ainda falha, ou onde falhou por último; "" é o servidor inteiro. */
  ambientes: string[]
  desde: string
  ultimaEm: string
  resolvidoEm?: string
}

const idDe = ({ especie, nome }: OrigemDoAlerta): string => `${especie}-${nome}`

const fraseDo = (erro: unknown): string =>
  (erro instanceof Error ? erro.message : String(erro)).split('\n', 1)[0]!.slice(0, MAIOR_ERRO)

function alertaDe(
  aberto: AlertaDaPlataforma | null,
  origem: OrigemDoAlerta,
  ambiente: string,
  erro: unknown,
  gravidade: AlertaDaPlataforma['gravidade'] = 'critico',
): AlertaDaPlataforma {
  const agora = new Date().toISOString()
  return {
    ...origem,
    gravidade,
    erro: fraseDo(erro),
    ambientes: [...new Set([...(aberto?.ambientes ?? []), ambiente])],
    desde: aberto?.desde ?? agora,
    ultimaEm: agora,
  }
}

/** Um alerta por rotina ou gatilho, com os ambientes em que falha. Alertar nunca interrompe quem trabalha. */
export class Alertas {
  // O que dá certo milhares de vezes por dia só vai ao banco quando havia um alerta.
  readonly #espelho

  constructor(
    private readonly banco: Banco,
    espelhos: Espelhos,
    private readonly aoFalhar: (erro: string) => void,
  ) {
    this.#espelho = espelhos.abrir(COLECAO, () => {})
  }

  async levantar(
    origem: OrigemDoAlerta,
    ambiente: string,
    erro: unknown,
    gravidade?: AlertaDaPlataforma['gravidade'],
  ): Promise<void> {
    const visto = this.#aberto(origem, ambiente)
    if (visto && Date.now() - Date.parse(visto.ultimaEm) < ENTRE_REPETICOES_MS) return
    await this.#mudar(origem, aberto => alertaDe(aberto, origem, ambiente, erro, gravidade))
  }

  /** Para quem só vê que se falhou: o alerta que já está aberto diz porquê. */
  async levantarSeFalta(origem: OrigemDoAlerta, ambiente: string, erro: unknown): Promise<void> {
    await this.#mudar(origem, aberto =>
      aberto?.ambientes.includes(ambiente) ? null : alertaDe(aberto, origem, ambiente, erro),
    )
  }

  /** Deu certo outra vez. */
  async resolver(origem: OrigemDoAlerta, ambiente: string): Promise<void> {
    if (!this.#aberto(origem, ambiente)) return
    await this.#mudar(origem, aberto => {
      if (!aberto?.ambientes.includes(ambiente)) return null
      const { id: _, ...alerta } = aberto
      const ambientes = alerta.ambientes.filter(outro => outro !== ambiente)
      return ambientes.length ? { ...alerta, ambientes } : { ...alerta, resolvidoEm: new Date().toISOString() }
    })
  }

  /** Onde isto ainda falha. */
  async ambientesDe(origem: OrigemDoAlerta): Promise<readonly string[]> {
    const alerta = await this.banco.ler<AlertaDaPlataforma>(`${COLECAO}/${idDe(origem)}`)
    return alerta && !alerta.resolvidoEm ? alerta.ambientes : []
  }

  #aberto(origem: OrigemDoAlerta, ambiente: string): AlertaDaPlataforma | null {
    const visto = this.#espelho.docs.get(idDe(origem)) as unknown as AlertaDaPlataforma | undefined
    return visto && !visto.resolvidoEm && visto.ambientes.includes(ambiente) ? visto : null
  }

  async #mudar(
    origem: OrigemDoAlerta,
    mudado: (aberto: Registro<AlertaDaPlataforma> | null) => AlertaDaPlataforma | null,
  ): Promise<void> {
    try {
      await this.banco.transacao(async t => {
        const caminho = `${COLECAO}/${idDe(origem)}`
        const guardado = await t.ler<AlertaDaPlataforma>(caminho)
        const alerta = mudado(guardado?.resolvidoEm ? null : guardado)
        if (alerta) t.gravar(caminho, alerta)
      })
    } catch (erro) {
      this.aoFalhar(rastroDoErro(erro))
    }
  }
}
