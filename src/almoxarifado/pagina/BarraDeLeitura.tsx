/*
 * Takes a code, typed or read by the camera, and shows what it stands for: an item, a document, an
 * asset or a reason for not finding it. lerNoAlmox answers at once from the loaded items; if its
 * answer is 'procurando', procurarNoAlmox goes on searching and its result replaces the first.
 * Resultado picks the panel by lido.tipo, and closing it clears that state. Readings are numbered,
 * so a slow search can't overwrite a newer one.
 */
import { Camera, ScanLine } from 'lucide-react'
import { lazy, Suspense, useRef, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Dito } from '@/data/ui/avisos/Dito'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { caminhoDaEtiqueta } from '../bens/codigos'
import { sinalizarLeitura } from '../dados/sinalDaLeitura'
import { GavetaDoItem } from '../itens/CartaoDoItemAlmox'
import type { PropsDaAbaDoAlmox } from './abas'
import { lerNoAlmox, procurarNoAlmox, type ResultadoDaLeituraDoAlmox } from './lerNoAlmox'

/**
 * lazy needs a default export and the module has a named one, hence the wrapping. The reader's
 * code is fetched when it is first drawn.
 */
const LeitorContinuo = lazy(async () => ({
  default: (await import('@/data/aparelho/LeitorContinuo')).LeitorContinuo,
}))
const DetalheDoDocumento = lazy(async () => ({
  default: (await import('../movimentar/DetalheDoDocumento')).DetalheDoDocumento,
}))

function Resultado({
  lido,
  cadastro,
  irPara,
  aoFechar,
}: PropsDaAbaDoAlmox & { lido: ResultadoDaLeituraDoAlmox; aoFechar: () => void }) {
  const fechar = (
    <Botao variante="escritorio" onClick={aoFechar}>
      Fechar
    </Botao>
  )
  // Offers no close button, as this text is a passing state that the search result replaces.
  if (lido.tipo === 'procurando')
    return (
      <p role="status" className="text-sm text-slate-600">
        Procurando "{lido.codigo}"…
      </p>
    )
  // The key makes React mount the detail afresh when another document is read, so no state is
  // carried over from the previous one.
  if (lido.tipo === 'documento')
    return (
      <Suspense>
        <DetalheDoDocumento key={lido.documentoId} id={lido.documentoId} cadastro={cadastro} aoFechar={aoFechar} />
      </Suspense>
    )
  if (lido.tipo === 'bem')
    return (
      <Aviso gravidade="info" acoes={fechar}>
        <Dito className="inline">É um bem do patrimônio.</Dito>{' '}
        <LinkDeRota to={caminhoDaEtiqueta(lido.ativoId)}>Abrir a ficha dele</LinkDeRota>
      </Aviso>
    )
  if (lido.tipo === 'item') {
    // Looked up again at each render, so the drawer follows the current register. If the id isn't
    // there, nothing is drawn.
    const item = cadastro.itensPorId.get(lido.itemId)
    return (
      item && (
        <GavetaDoItem
          item={item}
          tamanho={lido.tamanho}
          cadastro={cadastro}
          aoFechar={aoFechar}
          acoes={
            <Botao
              variante="secundario"
              onClick={() => {
                // Clears the reading as well as changing tab; otherwise lido would keep the drawer
                // open over the items.
                aoFechar()
                irPara('itens', { item: item.id })
              }}
            >
              Ver no cadastro
            </Botao>
          }
        />
      )
    )
  }
  // Any type not handled above ends here, which is the 'nao-achou' case with its motivo. The
  // button for similar items appears only if the result says there are some.
  return (
    <Aviso
      gravidade="atencao"
      papel="alert"
      acoes={
        <>
          {lido.temParecidos && (
            <Botao
              variante="escritorio"
              onClick={() => {
                aoFechar()
                // Carries the code over as the search text of the items tab.
                irPara('itens', { busca: lido.codigo })
              }}
            >
              Ver itens parecidos
            </Botao>
          )}
          {fechar}
        </>
      }
    >
      {lido.motivo}
    </Aviso>
  )
}

/** Acha o item de uma etiqueta, um comprovante ou o que se digitou, em qualquer aba. */
export function BarraDeLeitura({ cadastro, irPara }: PropsDaAbaDoAlmox) {
  const [digitado, setDigitado] = useState('')
  const [lido, setLido] = useState<ResultadoDaLeituraDoAlmox | null>(null)
  const [comCamera, setComCamera] = useState(false)
  // A ref and not state: a search still waiting must see the latest number, while a state value
  // would be frozen in its closure.
  const ultima = useRef(0)

  async function ler(texto: string) {
    // If reading 3 is still searching when reading 4 starts, ultima becomes 4, and 3 then stops
    // before showing its answer or giving a signal.
    const vez = ++ultima.current
    const achado = lerNoAlmox(texto, cadastro.itens)
    // With nothing to read, the typed text and the camera window stay as they are.
    if (!achado) return
    setDigitado('')
    setComCamera(false)
    // Shown before the search, so 'Procurando' appears while the answer is on its way.
    setLido(achado)
    let resposta = achado
    if (achado.tipo === 'procurando') {
      // A failed search becomes a 'nao-achou' result, so it shows in the same notice and ler
      // doesn't reject.
      resposta = await procurarNoAlmox(achado.codigo, cadastro.itens).catch((erro: unknown) => ({
        tipo: 'nao-achou' as const,
        codigo: achado.codigo,
        motivo: mensagemDeErro(erro, 'procurar o código'),
      }))
      // Outro código foi lido enquanto este se procurava.
      if (vez !== ultima.current) return
      setLido(resposta)
    }
    // Given once the answer is final, never for 'procurando', and told whether something was
    // found.
    sinalizarLeitura(resposta.tipo !== 'nao-achou')
  }

  return (
    <div className="flex flex-col gap-2">
      <div data-sem-aviso className="flex items-center gap-2 sm:max-w-xl">
        <div className="relative min-w-0 flex-1">
          <ScanLine
            aria-hidden
            size={16}
            className="pointer-events-none absolute inset-y-0 left-3 my-auto text-slate-400"
          />
          <CampoTexto
            aria-label="Ler um código"
            // Sem os itens, a etiqueta de um deles pareceria de um apagado.
            disabled={cadastro.carregando}
            placeholder="Ler etiqueta, comprovante ou código…"
            autoComplete="off"
            autoCapitalize="characters"
            enterKeyHint="search"
            className="pl-9"
            value={digitado}
            aoMudar={setDigitado}
            onKeyDown={evento => {
              // Other keys go on typing as usual. Enter has its default action stopped, so it
              // can't submit a surrounding form.
              if (evento.key !== 'Enter') return
              evento.preventDefault()
              void ler(digitado)
            }}
          />
        </div>
        <BotaoIcone title="Ler com a câmera" disabled={cadastro.carregando} onClick={() => setComCamera(true)}>
          <Camera aria-hidden size={18} />
        </BotaoIcone>
      </div>
      <Janela open={comCamera} title="Ler um código" aoFechar={() => setComCamera(false)}>
        <Suspense fallback={<Esqueleto linhas={4} />}>
          <LeitorContinuo abrirCamera fecharAoLer semVibrar aoLer={ler} />
        </Suspense>
      </Janela>
      {lido && <Resultado lido={lido} cadastro={cadastro} irPara={irPara} aoFechar={() => setLido(null)} />}
    </div>
  )
}
