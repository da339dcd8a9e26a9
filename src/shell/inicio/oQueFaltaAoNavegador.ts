// A página traz o que um navegador mais velho não tem, e que responde como o dos outros. Os que correm à parte dela não o têm.

/** Só onde falta. Não se enumera: quem percorre uma lista com `for…in` não o encontra. */
function completar(dono: object, funcoes: object): void {
  for (const nome of Reflect.ownKeys(funcoes))
    if (!(nome in dono))
      Object.defineProperty(dono, nome, { value: Reflect.get(funcoes, nome), writable: true, configurable: true })
}

function comOutroEm<L extends { [lugar: number]: unknown; length: number }>(
  copia: L,
  lugar: number,
  valor: unknown,
): L {
  const pedido = Math.trunc(lugar) || 0
  const certo = pedido < 0 ? copia.length + pedido : pedido
  if (certo < 0 || certo >= copia.length) throw new RangeError(`Invalid index : ${lugar}`)
  copia[certo] = valor
  return copia
}

type Comparar = (a: unknown, b: unknown) => number

// Chrome 110, Safari 16.
completar(Array.prototype, {
  toSorted(this: unknown[], comparar?: Comparar) {
    return Array.from(this).sort(comparar)
  },
  toReversed(this: unknown[]) {
    return Array.from(this).reverse()
  },
  toSpliced(this: unknown[], ...comoEmSplice: [number, number, ...unknown[]]) {
    const copia = Array.from(this)
    copia.splice(...comoEmSplice)
    return copia
  },
  with(this: unknown[], lugar: number, valor: unknown) {
    return comOutroEm(Array.from(this), lugar, valor)
  },
})
completar(Object.getPrototypeOf(Uint8Array.prototype), {
  toSorted(this: Uint8Array, comparar?: Comparar) {
    return this.slice().sort(comparar)
  },
  toReversed(this: Uint8Array) {
    return this.slice().reverse()
  },
  with(this: Uint8Array, lugar: number, valor: number) {
    return comOutroEm(this.slice(), lugar, valor)
  },
})

function lerEndereco(endereco: string, base?: string): URL | null {
  try {
    return new URL(endereco, base)
  } catch {
    return null
  }
}

// Chrome 120 e 126, Safari 17 e 18.
completar(URL, {
  canParse: (endereco: string, base?: string) => !!lerEndereco(endereco, base),
  parse: lerEndereco,
})

// Chrome 103 e 116, Safari 16 e 17.4.
completar(AbortSignal, {
  timeout(prazoMs: number) {
    const corte = new AbortController()
    setTimeout(() => corte.abort(new DOMException('signal timed out', 'TimeoutError')), prazoMs)
    return corte.signal
  },
  any(sinais: Iterable<AbortSignal>) {
    const corte = new AbortController()
    for (const sinal of sinais) {
      const seguir = () => corte.abort(sinal.reason)
      if (sinal.aborted) seguir()
      else sinal.addEventListener('abort', seguir, { signal: corte.signal })
    }
    return corte.signal
  },
})

async function* percorrer(this: ReadableStream, { preventCancel = false } = {}) {
  const leitor = this.getReader()
  try {
    for (let lido = await leitor.read(); !lido.done; lido = await leitor.read()) yield lido.value
  } finally {
    const cancelado = preventCancel || leitor.cancel()
    leitor.releaseLock()
    await cancelado
  }
}

// Chrome 124, Safari 27: sem isto, nenhum Safari de hoje lê o texto de um PDF.
completar(ReadableStream.prototype, { values: percorrer, [Symbol.asyncIterator]: percorrer })

export {}
