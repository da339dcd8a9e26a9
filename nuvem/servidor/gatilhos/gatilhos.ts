import { setTimeout as esperar } from 'node:timers/promises'
import type { Armazem } from '../armazem/porta'
import type { Gatilho, Meios } from '../funcoes/funcao'
import { type DisparoGuardado, filaDoGatilho, type GatilhosDeclarados, gatilhoDaFila } from './disparos'
import { Fila } from './fila'
import { VezDasFilas } from './vezDasFilas'

/** Leva cada disparo guardado ao seu gatilho. Todo processo ouve os commits de todos: qualquer um pode atender. */
export class Gatilhos {
  readonly #declarados: ReadonlyMap<string, Gatilho>
  readonly #filas = new Map<string, Fila>()
  readonly #vezes = new Map<string, VezDasFilas>()
  readonly #pararDeOuvir: () => void
  #ouvidos = 0

  constructor(
    private readonly meios: Meios,
    armazem: Armazem,
    declarados: GatilhosDeclarados,
  ) {
    this.#declarados = new Map(declarados)
    this.#pararDeOuvir = armazem.ouvir(({ ambiente, mudancas }) => {
      for (const { colecao, antes, depois } of mudancas) {
        if (colecao === 'disparos' && depois) this.#vezes.get(ambiente)?.verDono(String(depois.dono))
        const nome = antes ? undefined : gatilhoDaFila(colecao)
        if (nome) this.#acordar(ambiente, nome)
      }
    })
  }

  /** Retoma o que ficou nas filas quando o servidor parou. */
  async retomar(): Promise<void> {
    const { banco } = this.meios
    const nomes = [...this.#declarados.keys()]
    const emQue = (quais: string[]) => banco.ambientesCom(quais.map(nome => ({ colecao: filaDoGatilho('', nome) })))
    // Quase sempre não ficou nada, em nenhuma.
    if (!(await emQue(nomes)).size) return
    const ambientes = ['', ...(await banco.buscar('orgs')).map(({ id }) => id)]
    for (const nome of nomes) {
      const comDisparos = await emQue([nome])
      for (const ambiente of ambientes) if (comDisparos.has(ambiente)) this.#acordar(ambiente, nome)
    }
  }

  /** Para os testes: volta quando tudo o que se disparou já rodou, em cadeia também, e lança se um gatilho falhou. */
  async esperar(): Promise<void> {
    for (;;) {
      const ouvidos = this.#ouvidos
      const filas = [...this.#filas.values()]
      await Promise.all(filas.map(fila => fila.atendendo))
      const vazias = await Promise.all(filas.map(fila => this.#estaVazia(fila)))
      if (vazias.every(Boolean) && ouvidos === this.#ouvidos) return
      await esperar(5)
    }
  }

  async fechar(): Promise<void> {
    this.#pararDeOuvir()
    const filas = [...this.#filas.values()]
    await Promise.all(filas.map(fila => fila.fechar()))
    // A vez que não se consegue devolver acaba por si.
    await Promise.allSettled([...this.#vezes.values()].map(vez => vez.fechar()))
    await Promise.all(filas.map(fila => fila.atendendo))
  }

  async #estaVazia({ caminho, nome }: Fila): Promise<boolean> {
    const [primeiro] = await this.meios.banco.buscar<DisparoGuardado>(caminho, { limite: 1 })
    if (primeiro?.erro) throw new Error(`O gatilho "${nome}" falhou em ${primeiro.registro}: ${primeiro.erro}`)
    return !primeiro
  }

  #acordar(ambiente: string, nome: string): void {
    const gatilho = this.#declarados.get(nome)
    if (!gatilho) return
    const caminho = filaDoGatilho(ambiente, nome)
    const vez = this.#vezes.get(ambiente) ?? new VezDasFilas(this.meios, ambiente)
    this.#vezes.set(ambiente, vez)
    const fila = this.#filas.get(caminho) ?? new Fila(this.meios, ambiente, nome, gatilho, vez)
    this.#filas.set(caminho, fila)
    this.#ouvidos++
    fila.acordar()
  }
}
