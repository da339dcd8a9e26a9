import { somar } from '../comum/valores'
import { comOutraGravacao } from './armazem/outraGravacao'
import type { Armazem } from './armazem/porta'
import type { Banco } from './banco'
import { rastroDoErro } from './falhas'
import { diaDoNegocio } from './fuso'

const COLECAO = 'uso_do_servidor'
const INTERVALO_MS = 5 * 60_000

type Somas = { [chave: string]: number | Somas }

/** O que o servidor fez num dia, todos os processos juntos. */
export type UsoDoDia = {
  banco: { leituras: number; gravacoes: number; exclusoes: number }
  storage: { bytesEnviados: number; operacoes: number }
  /** Também as rotinas e os gatilhos. */
  funcoes: { [nome: string]: { chamadas: number; segundos: number } }
}

const nadaAinda = (): UsoDoDia => ({
  banco: { leituras: 0, gravacoes: 0, exclusoes: 0 },
  storage: { bytesEnviados: 0, operacoes: 0 },
  funcoes: {},
})

/** Cada número se soma ao que já está lá: vários processos gravam no mesmo dia. */
const somando = (somas: Somas): object =>
  Object.fromEntries(
    Object.entries(somas).map(([chave, valor]) => [chave, typeof valor === 'number' ? somar(valor) : somando(valor)]),
  )

function juntar(total: Somas, parcela: Somas): void {
  for (const [chave, valor] of Object.entries(parcela)) {
    const antes = total[chave]
    if (typeof valor === 'number') total[chave] = (typeof antes === 'number' ? antes : 0) + valor
    else if (typeof antes === 'object') juntar(antes, valor)
    else total[chave] = valor
  }
}

/** Conta na memória o que este processo faz, e de tempos em tempos soma ao dia: quem é atendido não espera pela conta. */
export class ContaDeUso {
  /** Quem está no caminho de todos os pedidos soma aqui diretamente. */
  agora = nadaAinda()
  readonly #relogio: NodeJS.Timeout

  constructor(
    private readonly banco: () => Banco,
    private readonly aoFalhar: (erro: string) => void,
  ) {
    this.#relogio = setInterval(() => void this.guardar(), INTERVALO_MS).unref()
  }

  /** Faz o trabalho e conta quanto ele demorou, também quando falha. */
  async medir<R>(nome: string, trabalho: () => Promise<R>): Promise<R> {
    const inicio = performance.now()
    try {
      return await trabalho()
    } finally {
      const segundos = (performance.now() - inicio) / 1_000
      juntar(this.agora.funcoes, { [nome]: { chamadas: 1, segundos } })
    }
  }

  /** O que não se consegue gravar volta a contar. */
  async guardar(): Promise<void> {
    const contado = this.agora
    this.agora = nadaAinda()
    try {
      await this.banco().mesclar(`${COLECAO}/${diaDoNegocio()}`, somando(contado))
    } catch (erro) {
      juntar(this.agora, contado)
      this.aoFalhar(rastroDoErro(erro))
    }
  }

  /** O que já se gravou de um dia. */
  lerDia = (dia: string): Promise<UsoDoDia | null> => this.banco().ler<UsoDoDia>(`${COLECAO}/${dia}`)

  async fechar(): Promise<void> {
    clearInterval(this.#relogio)
    await this.guardar()
  }
}

/** O mesmo armazém, que conta os documentos que entrega e os que recebe. */
export function comContagem(armazem: Armazem, conta: ContaDeUso): Armazem {
  return {
    ...comOutraGravacao(armazem, (gravacao, opcoes) => {
      for (const { op } of gravacao.escritas) {
        if (op === 'apagar') conta.agora.banco.exclusoes++
        else conta.agora.banco.gravacoes++
      }
      return armazem.gravar(gravacao, opcoes)
    }),
    async consultar(consulta) {
      const resposta = await armazem.consultar(consulta)
      // Uma pergunta sem resposta também custa.
      conta.agora.banco.leituras += resposta.docs.length || 1
      return resposta
    },
    async *fatias(consulta, qualquerOrdem) {
      for await (const fatia of armazem.fatias(consulta, qualquerOrdem)) {
        conta.agora.banco.leituras += fatia.docs.length
        yield fatia
      }
    },
    async mudancasDesde(consulta, seq) {
      const mudancas = await armazem.mudancasDesde(consulta, seq)
      conta.agora.banco.leituras += mudancas?.docs.length ?? 0
      return mudancas
    },
  }
}
