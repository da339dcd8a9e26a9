import { BroadcastChannel } from 'node:worker_threads'
import type { ReportedHookContext, Reporter, TestCase, TestModule } from 'vitest/node'

/** Mais do que o prazo mais longo de um teste. */
const SILENCIO_MIN = 10

const CANAL = 'o teste que começa'

/** O vitest junta o que tem para contar, e a linha que fica presa já não o conta: isto sai na hora. */
export function dizerQueComeca(arquivo: string, teste: string): void {
  const canal = new BroadcastChannel(CANAL)
  canal.postMessage([arquivo, teste])
  canal.close()
}

/** Um teste que prende a linha dele não deixa cumprir prazo nenhum: só do processo principal se vê que o arquivo se calou. */
export default class VigiaDosTestes implements Reporter {
  readonly #prazos = new Map<string, NodeJS.Timeout>()
  readonly #comecados = new Map<string, string>()
  readonly #acabados = new Set<string>()

  constructor() {
    const canal = new BroadcastChannel(CANAL)
    canal.onmessage = ({ data: [arquivo, teste] }: { data: [string, string] }) => this.#comecados.set(arquivo, teste)
    canal.unref()
  }

  onTestModuleQueued(modulo: TestModule): void {
    this.#ouvir(modulo)
  }
  onTestModuleCollected(modulo: TestModule): void {
    this.#ouvir(modulo)
  }
  onTestCaseReady({ module }: TestCase): void {
    this.#ouvir(module)
  }
  onTestCaseResult({ module }: TestCase): void {
    this.#ouvir(module)
  }
  onHookStart({ entity }: ReportedHookContext): void {
    this.#ouvir(entity.type === 'module' ? entity : entity.module)
  }
  onTestModuleEnd({ moduleId }: TestModule): void {
    this.#acabados.add(moduleId)
  }

  #ouvir(modulo: TestModule): void {
    const { moduleId } = modulo
    const prazo = this.#prazos.get(moduleId) ?? setTimeout(() => this.#conferir(modulo), SILENCIO_MIN * 60_000).unref()
    this.#prazos.set(moduleId, prazo.refresh())
  }

  #conferir(modulo: TestModule): void {
    if (this.#acabados.has(modulo.moduleId)) return
    const teste = this.#comecados.get(modulo.moduleId)
    const onde = teste ? `O último teste que começou: ${teste}` : 'Não começou nenhum teste.'
    const texto = `\n${modulo.relativeModuleId} não responde há ${SILENCIO_MIN} minutos.\n${onde}\n`
    process.stderr.write(texto, () => process.exit(1))
  }
}
