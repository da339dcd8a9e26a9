import { lugarDaColecao } from '../../comum/caminhos'
import type { Filtro } from '../../comum/consulta'
import type { Banco } from '../banco'
import type { DocumentoGuardado } from './porta'

const REGISTROS = 5_000
const LETRAS = 16_000_000
const ENTRE_FRASES_MS = 10_000

/** Quem supervisiona um servidor calado toma-o por morto, e mata-o a meio. */
export class Andamento {
  #falouEm = performance.now()

  async contar(colecao: string, feitos: number, total: () => Promise<number>): Promise<void> {
    if (performance.now() - this.#falouEm < ENTRE_FRASES_MS) return
    const [agora, todos] = [feitos, await total()].map(n => n.toLocaleString('pt-BR'))
    console.log(`Adaptando os dados a esta versão: ${lugarDaColecao(colecao).colecao}, ${agora} de ${todos}.`)
    this.#falouEm = performance.now()
  }
}

/**
 * Uma coleção inteira, para quem grava enquanto a lê e é o único a gravar. Cada parte lê-se de novo a partir do último id:
 * uma leitura parada num só instante não deixaria o diário do banco encolher, e ele cresceria até ao tamanho da coleção.
 */
export async function* porPartes(
  banco: Banco,
  colecao: string,
  andamento: Andamento,
  filtros: Filtro[] = [],
): AsyncGenerator<DocumentoGuardado[]> {
  let total: Promise<number> | undefined
  let lidos = 0
  for (let ultimo = ''; ; ) {
    const parte: DocumentoGuardado[] = []
    let letras = 0
    const depoisDe = ultimo ? { id: ultimo, valores: [] } : undefined
    for await (const docs of banco.porAbrir(colecao, { filtros, depoisDe, limite: REGISTROS })) {
      for (const doc of docs) {
        parte.push(doc)
        letras += doc.texto.length
      }
      if (letras > LETRAS) break
    }
    if (!parte.length) return
    yield parte
    ultimo = parte.at(-1)!.id
    lidos += parte.length
    await andamento.contar(colecao, lidos, () => (total ??= banco.contar(colecao, { filtros })))
  }
}
