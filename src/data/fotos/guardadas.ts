import { BancoDoAparelho } from '@nuvem/cliente/bancoDoAparelho'
import type { DBSchema } from 'idb'
import type { DonoNoAparelho } from '@/data/offline/quemEstaAqui'
import { segurarOFecho } from '@/data/trabalho/trabalhoEmAndamento'

/** Uma foto ou um vídeo que ainda não chegou ao servidor. */
export interface FotoNaFila {
  /** Onde o arquivo vai ficar; os registros já o citam assim. */
  caminho: string
  dataUrl: string
  tentativas: number
  ultimoErro: string | null
  guardadaEm: number
  ambiente: string
  uid: string
}

// Os índices contam a fila e acham o motivo da espera sem abrir as fotos: dez vídeos são 200 MB de texto.
interface Esquema extends DBSchema {
  fila: {
    key: string
    value: FotoNaFila
    indexes: {
      deQuem: [ambiente: string, uid: string, caminho: string, guardadaEm: number]
      /** Só tem as que já falharam: um nulo não entra em índice. */
      comErro: [ambiente: string, uid: string, caminho: string, ultimoErro: string]
    }
  }
}

const banco = new BancoDoAparelho<Esquema>('tarvo-vistoria-fotos', novo => {
  const fila = novo.createObjectStore('fila', { keyPath: 'caminho' })
  fila.createIndex('deQuem', ['ambiente', 'uid', 'caminho', 'guardadaEm'])
  fila.createIndex('comErro', ['ambiente', 'uid', 'caminho', 'ultimoErro'])
})
/** O que o aparelho não quis guardar vive só até a página fechar, e por isso a segura. */
const naMemoria = new Map<string, FotoNaFila>()
let soltarAPagina: (() => void) | undefined

function lembrar(foto: FotoNaFila): void {
  naMemoria.set(foto.caminho, foto)
  soltarAPagina ??= segurarOFecho()
}

function esquecer(caminho: string): void {
  naMemoria.delete(caminho)
  if (naMemoria.size) return
  soltarAPagina?.()
  soltarAPagina = undefined
}

export const tudoNoDisco = (): boolean => !naMemoria.size

const doDono = ({ ambiente, uid }: DonoNoAparelho) => IDBKeyRange.bound([ambiente, uid], [ambiente, uid, []])
const ehDoDono =
  ({ ambiente, uid }: DonoNoAparelho) =>
  (foto: FotoNaFila): boolean =>
    foto.ambiente === ambiente && foto.uid === uid

export async function guardar(foto: FotoNaFila): Promise<void> {
  try {
    await banco.guardar('fila', [foto])
    esquecer(foto.caminho)
  } catch {
    lembrar(foto)
  }
}

/** Muda ou, com nulo, tira a foto, a não ser que alguém a tenha descartado ou trocado por outra durante o envio. */
export async function mudarSeAindaFor(foto: FotoNaFila, mudanca: Partial<FotoNaFila> | null): Promise<void> {
  const { caminho, ambiente, uid, guardadaEm } = foto
  if (naMemoria.get(caminho)?.guardadaEm === guardadaEm) {
    // O aparelho pode ter ganhado espaço desde então.
    if (mudanca) return guardar({ ...foto, ...mudanca })
    esquecer(caminho)
  }
  try {
    await banco.gravar(['fila'], async tx => {
      const fila = tx.objectStore('fila')
      // Uma mais antiga é a que esta trocou quando já não cabia no aparelho.
      const ateEsta = IDBKeyRange.bound([ambiente, uid, caminho], [ambiente, uid, caminho, guardadaEm])
      if (!(await fila.index('deQuem').getKey(ateEsta))) return []
      return [mudanca ? fila.put({ ...foto, ...mudanca }) : fila.delete(caminho)]
    })
  } catch {
    // A foto fica como estava, e o próximo envio a reencontra.
  }
}

export async function descartar(caminho: string): Promise<void> {
  esquecer(caminho)
  await banco.gravar(['fila'], tx => [tx.objectStore('fila').delete(caminho)]).catch(() => {})
}

export async function abrirFoto(caminho: string, dono: DonoNoAparelho): Promise<FotoNaFila | null> {
  const foto = naMemoria.get(caminho) ?? (await banco.usar(db => db.get('fila', caminho)).catch(() => undefined))
  return foto && ehDoDono(dono)(foto) ? foto : null
}

/** Os caminhos das fotos desta pessoa, na ordem em que sobem. */
export async function caminhosNaFila(dono: DonoNoAparelho): Promise<string[]> {
  const noDisco = await banco.usar(db => db.getAllKeysFromIndex('fila', 'deQuem', doDono(dono))).catch(() => [])
  const soNaMemoria = [...naMemoria.values()].filter(ehDoDono(dono)).map(({ caminho }) => caminho)
  return [...new Set([...noDisco, ...soNaMemoria])]
}

type FotoPresa = Pick<FotoNaFila, 'caminho' | 'ultimoErro'>

const presasNoDisco = (dono: DonoNoAparelho): Promise<FotoPresa[]> =>
  banco.usar(async db => {
    const achadas: FotoPresa[] = []
    let cursor = await db.transaction('fila').store.index('comErro').openKeyCursor(doDono(dono))
    while (cursor) {
      const [, , caminho, ultimoErro] = cursor.key
      achadas.push({ caminho, ultimoErro })
      cursor = await cursor.continue()
    }
    return achadas
  })

/** As que já se tentou mandar, e por que não foram. */
export async function queNaoSubiram(dono: DonoNoAparelho): Promise<FotoPresa[]> {
  const soNaMemoria = [...naMemoria.values()].filter(foto => ehDoDono(dono)(foto) && foto.ultimoErro)
  return [
    ...soNaMemoria.map(({ caminho, ultimoErro }) => ({ caminho, ultimoErro })),
    ...(await presasNoDisco(dono).catch(() => [])),
  ]
}

export async function primeiroErro(dono: DonoNoAparelho): Promise<string | null> {
  const noDisco = await banco
    .usar(async db => (await db.transaction('fila').store.index('comErro').openKeyCursor(doDono(dono)))?.key[3])
    .catch(() => undefined)
  return (
    noDisco ?? [...naMemoria.values()].filter(ehDoDono(dono)).find(({ ultimoErro }) => ultimoErro)?.ultimoErro ?? null
  )
}
