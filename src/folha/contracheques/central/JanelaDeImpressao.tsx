/*
 * Prepares payslips for printing: the user picks whose, in what order and how many copies per
 * sheet. These choices turn the rows into an ordered queue, which is cut into parts of at most
 * POR_IMPRESSAO documents, each with its own button. Pressing one resolves the model and document
 * of each row in that part, builds a single roll and opens it. Parts that opened without a problem
 * are marked as printed while the window stays mounted.
 */
import { ArrowDownAZ, Check, Printer } from 'lucide-react'
import { useMemo, useState } from 'react'
import { quantidadeComNome } from '@/data/calendario/textos'
import { abrirPapel } from '@/data/papel/abrir'
import { POR_IMPRESSAO } from '@/data/papel/BotaoDeImprimir'
import { comPontos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { TipoDeDocumentoDePagamento } from '../documento'
import { EM_DUAS_VIAS, type ModeloEmUso, serveAoTipo } from '../papel/modelosDaEmpresa'
import { ORDENS_DE_IMPRESSAO, type OrdemDeImpressao, ordenarParaImpressao } from '../papel/ordemDeImpressao'
import { montarRoloDeImpressao } from '../papel/rolo'
import { type LinhaDaCentral, papelDaLinha } from './entrega'

/**
 * The second filter keeps whatever is not "ciente", so payslips that were never published are
 * included too.
 */
const QUEM = {
  todos: { rotulo: 'Todos', serve: () => true },
  semCiencia: { rotulo: 'Só quem não deu ciência', serve: ({ entrega }: LinhaDaCentral) => entrega !== 'ciente' },
}

const OPCOES = (['todos', 'semCiencia'] as const).map(valor => ({ id: valor, nome: QUEM[valor].rotulo }))

interface Props {
  linhas: readonly LinhaDaCentral[]
  tipo: TipoDeDocumentoDePagamento
  titulo: string
  modeloDe: (linha: LinhaDaCentral) => ModeloEmUso
  aoFechar: () => void
}

export function JanelaDeImpressao({ linhas, tipo, titulo, modeloDe, aoFechar }: Props) {
  const notify = useToast()
  const [quem, setQuem] = useState<keyof typeof QUEM>('todos')
  const [ordem, setOrdem] = useState<OrdemDeImpressao>('empresa')
  const [duasVias, setDuasVias] = useState(false)
  // Holds keys of parts, not row ids, because the same row can be printed again under another
  // order or filter.
  const [impressas, setImpressas] = useState<string[]>([])
  // Filtering comes before ordering and cutting, so the parts are full and their numbers refer to
  // what will really be printed.
  const fila = useMemo(() => ordenarParaImpressao(linhas.filter(QUEM[quem].serve), ordem), [linhas, quem, ordem])
  // An empty queue gives 0, which leaves no buttons and shows the message that everyone has
  // acknowledged.
  const total = Math.ceil(fila.length / POR_IMPRESSAO)
  // Counted in the current queue, so the warning follows the filter. It advises checking but does
  // not block printing.
  const naoFecham = fila.filter(({ naoFecha }) => naoFecha).length
  // Here de counts from zero and ate is exclusive, as slice expects, so only de gains one in the
  // label. If the limit were 200, a queue of 450 would give 1 a 200, 201 a 400 and 401 a 450. A
  // single part has no name, and its button shows the document count instead.
  const partes = Array.from({ length: total }, (_, i) => {
    const de = i * POR_IMPRESSAO
    const ate = Math.min(fila.length, (i + 1) * POR_IMPRESSAO)
    const nome = total > 1 ? `parte ${i + 1} de ${total} (${de + 1} a ${ate})` : ''
    // The choices are part of the key, so changing the order or the copies clears the check mark,
    // and going back to the former choice brings it back.
    return { de, ate, nome, chave: [quem, ordem, duasVias, de, ate].join() }
  })

  // The models and documents are resolved only on the click, and only for this part. An exception
  // while building becomes a notice, and the window stays open for another try.
  function imprimir({ de, ate, nome, chave }: (typeof partes)[number]) {
    try {
      const itens = fila.slice(de, ate).map(linha => ({ modelo: modeloDe(linha), doc: papelDaLinha(linha) }))
      const detalhe = comPontos(QUEM[quem].rotulo.toLowerCase(), duasVias && 'duas vias por folha', nome)
      const { html, documentos } = montarRoloDeImpressao(itens, { titulo, detalhe, vias: duasVias ? 2 : 1 })
      // Returns a message when the paper could not be opened; only without one is the part marked,
      // so a failed attempt does not look printed.
      const problema = abrirPapel(html, `os ${documentos} documentos`)
      if (problema) notify(problema, 'error')
      else setImpressas([...impressas, chave])
    } catch (erro) {
      notify(mensagemDeErro(erro, 'montar os documentos'), 'error')
    }
  }

  // Two copies per sheet is offered only where the two-copy model serves this type. The choice
  // starts off, so types without the option print a single copy.
  return (
    <Janela open aoFechar={aoFechar} title="Imprimir" subtitulo={titulo}>
      <div className="space-y-4" data-sem-aviso>
        <Segmentos rotulo="De quem" valor={quem} opcoes={OPCOES} aoMudar={setQuem} />
        <BlocoDaJanela titulo="Em que ordem">
          <div className="flex flex-wrap gap-2">
            {Object.entries(ORDENS_DE_IMPRESSAO).map(([chave, { rotulo }]) => (
              <button
                key={chave}
                type="button"
                aria-pressed={chave === ordem}
                onClick={() => setOrdem(chave as OrdemDeImpressao)}
                className="flex items-center gap-1.5 rounded-md border border-slate-200 px-2.5 py-1.5 text-sm text-slate-700 aria-pressed:border-marca-600 aria-pressed:bg-marca-50 aria-pressed:text-marca-800"
              >
                {rotulo} <ArrowDownAZ size={14} aria-hidden />
              </button>
            ))}
          </div>
        </BlocoDaJanela>
        {serveAoTipo(EM_DUAS_VIAS, tipo) && (
          <LinhaDeMarcar checked={duasVias} aoMudar={setDuasVias} detalhe="Uma para a pessoa, outra para a empresa.">
            Duas vias por folha
          </LinhaDeMarcar>
        )}
        {naoFecham > 0 && (
          <Aviso>{quantidadeComNome(naoFecham, 'não fecha', 'não fecham')}: confira antes de entregar.</Aviso>
        )}
        {!total && <Aviso gravidade="certo">Todos já deram ciência.</Aviso>}
        <div className="flex flex-wrap justify-end gap-2">
          {partes.map(parte => {
            // With several parts no button stands out as the main one; a lone part does until it
            // has been printed.
            const impressa = impressas.includes(parte.chave)
            return (
              <Botao
                key={parte.de}
                variante={impressa || total > 1 ? 'secundario' : 'primario'}
                icone={impressa ? <Check size={16} role="img" aria-label="já impressa" /> : <Printer size={16} />}
                onClick={() => imprimir(parte)}
              >
                Imprimir {parte.nome || quantidadeComNome(fila.length, 'documento', 'documentos')}
              </Botao>
            )
          })}
        </div>
      </div>
    </Janela>
  )
}
