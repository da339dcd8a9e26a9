import { type Bancada, trabalho } from '@nuvem/servidor/trabalhos/trabalho'
import type { Dia } from '@/data/calendario/dias'
import type { DocumentoDeExemplo } from '@/data/demonstracao/partes'
import { motivoDoErro } from '@/sessao/erros/frases'
import { gerarPorSala } from './gerar'

/** Cada parte é um commit: gravar mais de uma vez faria os outros ambientes esperarem. */
const DOCUMENTOS_POR_PARTE = 500

export interface ParteGerada {
  /** A pasta da sala: "escalas", também para os exemplos de "escalas/agenda". */
  modulo: string
  documentos: DocumentoDeExemplo[]
  erro?: string
  pulado?: string
}

/** Os documentos de exemplo de todos os módulos, ou só de um. */
export default trabalho(
  async (
    { hoje, ambiente, modulo: pedido }: { hoje: Dia; ambiente: string; modulo?: string | undefined },
    { entregar }: Bancada<ParteGerada>,
  ): Promise<void> => {
    for await (const { sala, documentos, erro, pulada } of gerarPorSala(hoje, ambiente)) {
      const modulo = sala.split('/')[0]!
      if (pedido && pedido !== modulo) continue
      if (erro) await entregar({ modulo, documentos, erro: `${sala}: ${motivoDoErro(erro)}` })
      if (pulada) await entregar({ modulo, documentos, pulado: `${sala} precisa dos exemplos de ${pulada}` })
      for (let i = 0; i < documentos.length; i += DOCUMENTOS_POR_PARTE)
        await entregar({ modulo, documentos: documentos.slice(i, i + DOCUMENTOS_POR_PARTE) })
    }
  },
)
