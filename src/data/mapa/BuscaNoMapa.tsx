/*
 * Lets the user find a place by typing an address or by reading the device's position, and hands
 * the outcome to the parent through two callbacks. Both routes go through pedir, which clears the
 * previous outcome, marks the component busy and drops answers that have been overtaken. An
 * address answer either selects its first result at once or fills a list to click on; both end in
 * escolher. The status line shows progress first, then whatever warning or error the answer left
 * behind.
 */
import { LocateFixed, Search } from 'lucide-react'
import { type KeyboardEvent, useRef, useState } from 'react'
import { buscaEndereco } from '../endereco/buscaEndereco'
import type { ResultadoDeEndereco } from '../endereco/endereco'
import { CampoTexto } from '../ui/formulario/CampoTexto'
import { Botao } from '../ui/pagina/Botao'
import { imprecisa, type PosicaoDoAparelho, posicaoAtual } from './posicao'
import { formatarDistancia } from './rastro'

interface PropsDaBusca {
  /** Texto com que a busca começa. */
  sugestao?: string
  aoEscolher: (resultado: ResultadoDeEndereco) => void
  aoLocalizar: (posicao: PosicaoDoAparelho) => void
}

const SEM_GPS = 'Não consegui ler a posição deste aparelho. Veja se a localização está permitida.'

/** Acha o lugar no mapa por um endereço ou pela posição do aparelho. */
export function BuscaNoMapa({ sugestao = '', aoEscolher, aoLocalizar }: PropsDaBusca) {
  // Null means nothing has been typed, so the field follows sugestao even if that prop changes
  // later. An erased field is an empty string, which ?? keeps, so the suggestion does not come
  // back.
  const [texto, setTexto] = useState<string | null>(null)
  const [ocupado, setOcupado] = useState(false)
  const [recado, setRecado] = useState('')
  const [opcoes, setOpcoes] = useState<ResultadoDeEndereco[]>([])
  const [numeroPedido, setNumeroPedido] = useState<string>()
  // Kept in a ref because pedir must read the latest count after its await; a state value would be
  // frozen in the closure.
  const pedido = useRef(0)
  const escrito = texto ?? sugestao

  // Uma resposta que chega depois de outro pedido já não interessa a ninguém.
  async function pedir<R>(oQue: Promise<R>, aoResponder: (resposta: R) => void) {
    // Enter is not blocked while busy, so requests can overlap. If request 1 is waiting when
    // request 2 starts, the count becomes 2, and answer 1 returns early without touching the busy
    // flag that now belongs to request 2.
    const meu = ++pedido.current
    setOcupado(true)
    setRecado('')
    setOpcoes([])
    const resposta = await oQue
    if (meu !== pedido.current) return
    setOcupado(false)
    aoResponder(resposta)
  }

  // The number comes in as an argument because, in the automatic case, the numeroPedido state set
  // just before is not yet visible to this closure.
  function escolher(resultado: ResultadoDeEndereco, numero: string | undefined) {
    setOpcoes([])
    setRecado(
      numero && !resultado.numeroConfere
        ? `O mapa não conhece o número ${numero} nesta rua: clique no lugar certo.`
        : '',
    )
    aoEscolher(resultado)
  }

  const buscar = () =>
    pedir(buscaEndereco(escrito), ({ resultados, automatico, erro, numeroPedido: numero }) => {
      const [primeiro] = resultados
      // Remembered for a later click on the list, when this answer is no longer at hand.
      setNumeroPedido(numero)
      if (primeiro && automatico) escolher(primeiro, numero)
      else setOpcoes(resultados)
      // Must stay after escolher, which also writes the message: the last write wins, so the error
      // is what remains on screen.
      if (erro) setRecado(erro)
    })

  const localizar = () =>
    pedir(posicaoAtual(), posicao => {
      if (!posicao) return setRecado(SEM_GPS)
      // The position is delivered even when it is imprecise; the warning only asks the user to
      // correct it with a click.
      aoLocalizar(posicao)
      // Um computador sem GPS diz o bairro, ou a cidade: uma cerca posta ali recusaria quem está no posto.
      if (imprecisa(posicao))
        setRecado(
          `A posição deste aparelho tem erro de ${formatarDistancia(posicao.precisaoM)}: clique no lugar certo.`,
        )
    })

  // O mapa costuma estar dentro de um formulário, que o Enter enviaria.
  const aoTeclar = (evento: KeyboardEvent) => {
    if (evento.key !== 'Enter') return
    evento.preventDefault()
    buscar()
  }

  return (
    <div className="flex flex-col gap-1.5">
      <div className="flex flex-wrap gap-2">
        <CampoTexto
          type="search"
          aria-label="Endereço para achar no mapa"
          placeholder="Rua, número, bairro e cidade, ou CEP"
          className="min-w-0 flex-1 basis-56"
          value={escrito}
          aoMudar={setTexto}
          onKeyDown={aoTeclar}
        />
        <Botao variante="secundario" icone={<Search aria-hidden size={16} />} disabled={ocupado} onClick={buscar}>
          Buscar
        </Botao>
        <Botao
          variante="secundario"
          icone={<LocateFixed aria-hidden size={16} />}
          disabled={ocupado}
          onClick={localizar}
        >
          Onde estou
        </Botao>
      </div>
      <p role="status" className="text-sm text-slate-600 empty:hidden">
        {ocupado ? 'Procurando…' : recado}
      </p>
      {opcoes.length > 0 && (
        <ul aria-label="Lugares achados" className="divide-y divide-slate-200 rounded-md border border-slate-200">
          {opcoes.map((opcao, i) => (
            <li key={i}>
              <button
                type="button"
                className="alvo w-full px-3 py-1.5 text-left text-sm text-slate-700 hover:bg-slate-50"
                onClick={() => escolher(opcao, numeroPedido)}
              >
                {opcao.label}
              </button>
            </li>
          ))}
        </ul>
      )}
    </div>
  )
}
