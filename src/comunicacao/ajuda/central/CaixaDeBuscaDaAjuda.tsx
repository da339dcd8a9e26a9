/*
 * Offers topic suggestions under the help search field while the person types. The text belongs to
 * the parent, which receives each change through mudar; this component keeps just whether the list
 * is open. Choosing a topic hands it to the parent, whereas the last suggestion, or confirming a
 * text that is not blank, asks for the full results.
 */
import { Search, X } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { CampoComLista } from '@/data/ui/listas/CampoComLista'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import type { TopicoDaAjuda } from '../tipos'
import { buscarTopicos } from '../topicosDaAjuda'
import { ComDestaque } from './ComDestaque'
import { TIPOS_DE_TOPICO } from './tiposDeTopico'

const QUANTAS = 6

interface Sugestao {
  id: string
  nome: string
  /** Sem ele, é a que mostra todos os resultados. */
  topico?: TopicoDaAjuda
}

interface PropsDaBusca {
  topicos: readonly TopicoDaAjuda[]
  valor: string
  mudar: (texto: string) => void
  escolher: (topico: TopicoDaAjuda) => void
  buscarTudo: () => void
}

function DesenhoDaSugestao({ sugestao: { nome, topico }, consulta }: { sugestao: Sugestao; consulta: string }) {
  // The entry that shows all results has no topic, hence no type to look up for an icon and label.
  if (!topico) return <span className="text-marca-700">{nome}</span>
  const { rotulo, icone: Icone } = TIPOS_DE_TOPICO[topico.tipo]
  return (
    <>
      <Icone aria-hidden size={16} className="shrink-0 text-slate-500" />
      <span className="min-w-0 flex-1">
        <span className="block truncate">
          <ComDestaque texto={topico.titulo} consulta={consulta} />
        </span>
        <span className="block truncate text-xs leading-4 text-slate-600">
          {rotulo} · {topico.onde}
        </span>
      </span>
    </>
  )
}

export function CaixaDeBuscaDaAjuda({ topicos, valor, mudar, escolher, buscarTudo }: PropsDaBusca) {
  const [aberta, setAberta] = useState(false)
  // The field shows valor at once while the suggestions may lag behind it, so a slow search does
  // not hold up typing.
  const procurado = useDeferredValue(valor)
  const sugestoes = useMemo((): Sugestao[] => {
    const texto = procurado.trim()
    // Blank text yields no suggestions at all, not even the final one; otherwise the list has up
    // to 6 topics plus that entry.
    if (!texto) return []
    return [
      ...buscarTopicos(procurado, topicos, QUANTAS).map(({ topico }) => ({
        id: topico.id,
        nome: topico.titulo,
        topico,
      })),
      { id: 'todos', nome: `Ver todos os resultados para "${texto}"` },
    ]
  }, [procurado, topicos])

  return (
    <CampoComLista
      texto={valor}
      aoDigitar={texto => {
        // Typing reopens a list that was closed after an earlier choice.
        mudar(texto)
        setAberta(true)
      }}
      aberta={aberta}
      aoAbrir={() => setAberta(true)}
      aoFechar={() => setAberta(false)}
      sugestoes={sugestoes}
      aoEscolher={({ topico }) => (topico ? escolher(topico) : buscarTudo())}
      aoConfirmar={() => valor.trim() && buscarTudo()}
      desenhar={sugestao => <DesenhoDaSugestao sugestao={sugestao} consulta={procurado} />}
      marcaInicial={-1}
      rotulo="Buscar na Central de Ajuda"
      placeholder="Digite o que você precisa fazer. Ex.: dar férias, pagar uma conta, mandar embora…"
      className="w-full max-w-3xl"
    >
      {focar => (
        <>
          <Search
            aria-hidden
            size={16}
            className="pointer-events-none absolute inset-y-0 left-3 my-auto text-slate-400"
          />
          {valor && (
            <BotaoIcone
              title="Limpar a busca"
              onClick={() => {
                mudar('')
                focar()
                // Closing comes last so that it prevails if focusing the field asks for the list
                // to open.
                setAberta(false)
              }}
              className="absolute inset-y-0 right-0"
            >
              <X aria-hidden size={16} />
            </BotaoIcone>
          )}
        </>
      )}
    </CampoComLista>
  )
}
