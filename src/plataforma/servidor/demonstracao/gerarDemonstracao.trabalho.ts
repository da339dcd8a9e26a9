import { type Bancada, trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import type { Dia } from '@/data/calendario/dias'
import type { DocumentoDeExemplo } from '@/data/demonstracao/partes'
import { gerarPorSala } from './gerar'

/** Cada parte é um commit: gravar mais de uma vez faria os outros ambientes esperarem. */
const DOCUMENTOS_POR_PARTE = 500

export interface DocumentosDaSala {
  modulo: string
  documentos: number
}

/** Os documentos de exemplo de todas as salas, ou só de uma. */
export default trabalho(
  async (
    { hoje, ambiente, modulo }: { hoje: Dia; ambiente: string; modulo?: string | undefined },
    { entregar }: Bancada<DocumentoDeExemplo[]>,
  ): Promise<DocumentosDaSala[]> => {
    const modulos: DocumentosDaSala[] = []
    for await (const { sala, documentos } of gerarPorSala(hoje, ambiente)) {
      if (modulo && modulo !== sala) continue
      for (let i = 0; i < documentos.length; i += DOCUMENTOS_POR_PARTE)
        await entregar(documentos.slice(i, i + DOCUMENTOS_POR_PARTE))
      modulos.push({ modulo: sala, documentos: documentos.length })
    }
    return modulos
  },
)
