/*
 * Searches the PDF's text for places to sign and tells the user what was found. Setting procurando
 * starts an effect that reads the text; the result then goes to posicionarCampos, and the new
 * fields go to the caller along with the key of that search. A reading failure ends in the same
 * notice, with a caution tone.
 */
import { X } from 'lucide-react'
import { useEffect, useEffectEvent, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { novoIdLocal } from '../envelope/pedido'
import type { CampoDeAssinatura } from '../tipos'
import type { PessoaDoPosicionamento } from './distribuirLinhas'
import type { TextoDaPagina } from './linhasDaPagina'
import type { BytesDoPdf } from './PaginasDoPdf'
import { chaveDoPosicionamento, posicionarCampos, type ResultadoDoPosicionamento } from './posicionarCampos'
import { textoDasPaginas } from './textoDasPaginas'

type Achado = Pick<ResultadoDoPosicionamento, 'linhas' | 'tom'>

interface Documento {
  dados: BytesDoPdf | null
  documentoId: string
  pessoas: readonly PessoaDoPosicionamento[]
  campos: readonly CampoDeAssinatura[]
  aoAchar: (campos: CampoDeAssinatura[]) => void
  aoPosicionar?: (resultado: ResultadoDoPosicionamento, chave: string) => void
}

/** Lê o texto do PDF e põe os campos onde o documento os pede. */
export function useAcharLugares({ dados, documentoId, pessoas, campos, aoAchar, aoPosicionar }: Documento) {
  const [procurando, setProcurando] = useState(false)
  const [achado, setAchado] = useState<Achado | null>(null)
  // Without a file the length counts as 0, so the key can still be computed.
  const chave = chaveDoPosicionamento(documentoId, dados?.byteLength ?? 0, pessoas)

  // An effect event sees the people and fields of the latest render, not those from when reading
  // began. They can change meanwhile without restarting the read.
  const receber = useEffectEvent((paginas: readonly TextoDaPagina[]) => {
    const resultado = posicionarCampos(paginas, documentoId, pessoas, campos, () => novoIdLocal('c'))
    aoAchar(resultado.campos)
    setProcurando(false)
    setAchado(resultado)
    aoPosicionar?.(resultado, chave)
  })
  useEffect(() => {
    if (!procurando || !dados) return
    // Each run has its own flag. If the file changes or the component goes away, a late answer
    // from the old read is ignored, and its fields never land on the new file.
    let valendo = true
    textoDasPaginas(dados).then(
      paginas => valendo && receber(paginas),
      erro => {
        if (!valendo) return
        setProcurando(false)
        setAchado({ tom: 'atencao', linhas: [`Não consegui ler o texto do PDF: ${mensagemDeErro(erro, 'ler o PDF')}`] })
      },
    )
    return () => {
      valendo = false
    }
  }, [procurando, dados])

  return {
    procurando,
    // Only raises the flag; a second call during a search changes nothing and starts no second
    // read.
    procurar: () => setProcurando(true),
    achado,
    esquecerAchado: () => setAchado(null),
  }
}

/**
 * The first line is the main message; the ones after it are drawn smaller, as details.
 */
export const LugaresAchados = ({ achado, aoFechar }: { achado: Achado; aoFechar: () => void }) => (
  <Aviso gravidade={achado.tom === 'ok' ? 'certo' : 'atencao'}>
    <div className="flex items-start gap-2">
      <div role="status" className="min-w-0 flex-1">
        <div ref={ditoAoAparecer}>
          {achado.linhas.map((linha, i) => (
            <p key={i} className={i ? 'mt-0.5 text-xs leading-4' : undefined}>
              {linha}
            </p>
          ))}
        </div>
      </div>
      <BotaoIcone title="Fechar o aviso" className="-my-2 -mr-2" onClick={aoFechar}>
        <X aria-hidden size={16} />
      </BotaoIcone>
    </div>
  </Aviso>
)
