import { beforeEach, vi } from 'vitest'
import { dizerQueComeca } from './vigiaDosTestes'

/** Só um teste que vai falhar espera tanto: numa máquina ocupada, o segundo de costume reprova o que está certo. */
const PRAZO_MS = 30_000

const esperarPor = vi.waitFor
vi.waitFor = (condicao, opcoes) =>
  esperarPor(condicao, { timeout: PRAZO_MS, ...(typeof opcoes === 'number' ? { timeout: opcoes } : opcoes) })

beforeEach(({ task }) => dizerQueComeca(task.file.filepath, task.fullTestName))

const COM_PAUSA = Symbol.for('observador com pausa')

/**
 * O `waitFor` que clica muda a página, e por isso corre outra vez: se fosse logo a seguir, nem a resposta do servidor nem prazo nenhum
 * teriam a sua vez.
 */
function observarComPausa(): void {
  // A página é a mesma para todos os arquivos da linha.
  if (COM_PAUSA in MutationObserver) return
  // As de verdade, ainda que o teste pare o relógio.
  const { setImmediate, clearImmediate } = globalThis
  globalThis.MutationObserver = class extends MutationObserver {
    static readonly [COM_PAUSA] = true
    #porDizer: MutationRecord[] = []
    #vez: NodeJS.Immediate | undefined

    constructor(aoMudar: MutationCallback) {
      super(mudancas => {
        this.#porDizer.push(...mudancas)
        this.#vez ??= setImmediate(() => {
          this.#vez = undefined
          aoMudar(this.#porDizer.splice(0), this)
        })
      })
    }

    override takeRecords(): MutationRecord[] {
      return [...this.#porDizer.splice(0), ...super.takeRecords()]
    }

    override disconnect(): void {
      clearImmediate(this.#vez)
      this.#vez = undefined
      this.#porDizer = []
      super.disconnect()
    }
  }
}

/** Quanto demora a desenhar-se o que muda fora de um ato: assim se vê o teste que age antes de a tela saber do que já houve. */
const TELA_LENTA_MS = Number(process.env.TELA_LENTA ?? 0)

/** O React guarda, ao carregar, o modo de marcar a sua vez. */
async function carregarOReact() {
  const { setImmediate, setTimeout: adiar } = globalThis
  if (TELA_LENTA_MS)
    globalThis.setImmediate = ((fazer: () => void) => adiar(fazer, TELA_LENTA_MS)) as unknown as typeof setImmediate
  const carregado = await import('@testing-library/react')
  globalThis.setImmediate = setImmediate
  return carregado
}

if (typeof document !== 'undefined') {
  observarComPausa()
  const { configure } = await carregarOReact()
  configure({ asyncUtilTimeout: PRAZO_MS })
}
