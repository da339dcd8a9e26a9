/*
 * Shows the issuing route that the fiscal base suggests for a municipality, with its verification
 * badge and deadline text. Nothing is rendered when there is no suggestion, and the caller decides
 * through aoUsar whether the route can be switched from here.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { caminhoSugerido } from '../caminhoSugerido'

const NOME_DO_CAMINHO = { nacional: 'Direto pelo Emissor Nacional', focus: 'Intermediário (Focus)' }

interface Props {
  municipioIbge: string
  provedor: string
  /** Só para quem pode trocar o caminho. */
  aoUsar?: (provedor: string) => void
}

export function CaminhoDaBase({ municipioIbge, provedor, aoUsar }: Props) {
  const sugestao = caminhoSugerido(municipioIbge)
  if (!sugestao) return null
  // An empty provedor also differs from the suggestion, so the button is offered, but only a real
  // competing choice raises the warning. With nacional suggested, focus warns, while simulado or
  // blank stays informative.
  const outro = provedor !== sugestao.provedor
  const diverge = outro && !!provedor && provedor !== 'simulado'
  const usar = outro && aoUsar && (
    <Botao variante="escritorio" onClick={() => aoUsar(sugestao.provedor)}>
      Usar o caminho sugerido ({NOME_DO_CAMINHO[sugestao.provedor]})
    </Botao>
  )
  return (
    <Aviso gravidade={diverge ? 'atencao' : 'info'} acoes={usar}>
      <p>
        <strong className="font-medium">Base fiscal:</strong> {sugestao.texto}{' '}
        <Selo tom={sugestao.verificado ? 'ok' : 'atencao'}>
          {sugestao.verificado ? 'verificado' : 'não verificado'}
        </Selo>
      </p>
      <p>{sugestao.prazoTexto}</p>
      {diverge && <p>O caminho escolhido é outro — confira (a base é sugestão; quem decide é você e o contador).</p>}
    </Aviso>
  )
}
