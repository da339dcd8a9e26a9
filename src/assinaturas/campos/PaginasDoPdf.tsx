import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist'
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { entregarPdf } from '@/data/pdf/entrega'
import { leitorDePdfComWorker } from '@/data/pdf/leitor'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import type { TamanhoDaPagina } from './gestosDoCampo'

export type BytesDoPdf = Uint8Array | ArrayBuffer

interface Props {
  /** Os bytes não podem mudar por dentro: outro arquivo é outro valor. */
  dados: BytesDoPdf | null | undefined
  /** O que se põe por cima de cada página. */
  sobreposicao?: (pagina: number, tamanho: TamanhoDaPagina) => ReactNode
  /** A página, já desenhada, tem 60% ou mais à vista, ou enche 60% da janela. */
  aoVerPagina?: (pagina: number) => void
  /** Cada desenho: nem toda página de um PDF se consegue mostrar. */
  aoDesenhar?: (pagina: number, inteira: boolean) => void
  /** Quem assina abriu o arquivo, por causa de uma página que não apareceu ou que não tem texto. */
  aoAbrirArquivo?: () => void
  /** Com que o arquivo se abre. */
  nome?: string
  /** `proporcoes` é a altura de cada página pela largura. */
  aoCarregar?: (documento: { paginas: number; proporcoes: number[] }) => void
  aoFalhar?: (frase: string) => void
  larguraMaxima?: number
}

function fraseDaFalha(erro: unknown): string {
  const name = erro instanceof Error ? erro.name : ''
  if (name === 'PasswordException') return 'Este PDF está protegido por senha — envie uma versão sem senha.'
  if (name === 'InvalidPDFException') return 'Este arquivo não é um PDF válido (ou está corrompido).'
  return `Não consegui abrir o PDF: ${motivoDoErro(erro)}.`
}

/** Com as mudanças de linha da folha; a que é uma imagem não tem nenhum. */
async function textoDaPagina(pdf: PDFDocumentProxy, numero: number): Promise<string> {
  try {
    const { items } = await (await pdf.getPage(numero)).getTextContent()
    const trechos = items.map(item => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : ''))
    return trechos.join('').trim()
  } catch {
    return ''
  }
}

/** Uma folha de cada vez: o desenho da primeira não espera pelo texto da última. */
function lerTextos(pdf: PDFDocumentProxy): Promise<string>[] {
  let anterior = Promise.resolve('')
  return Array.from({ length: pdf.numPages }, (_, i) => {
    anterior = anterior.then(() => textoDaPagina(pdf, i + 1))
    return anterior
  })
}

interface Aberto {
  dados: BytesDoPdf
  pdf?: PDFDocumentProxy
  proporcoes: number[]
  textos: Promise<string>[]
  erro?: string
}

function usePdfAberto({ dados, aoCarregar, aoFalhar }: Props): Aberto | null {
  const [aberto, setAberto] = useState<Aberto | null>(null)
  const contar = useEffectEvent((proporcoes: number[]) => aoCarregar?.({ paginas: proporcoes.length, proporcoes }))
  const contarFalha = useEffectEvent((frase: string) => aoFalhar?.(frase))

  useEffect(() => {
    if (!dados) return
    let valendo = true
    let desistir = () => {}
    async function abrir(bytes: BytesDoPdf) {
      const leitor = await leitorDePdfComWorker()
      if (!valendo) return
      // O leitor toma posse dos bytes que recebe.
      const abertura = leitor.getDocument({ data: new Uint8Array(bytes).slice() })
      desistir = () => void abertura.destroy()
      const pdf = await abertura.promise
      const proporcoes: number[] = []
      for (let pagina = 1; pagina <= pdf.numPages; pagina++) {
        const { width, height } = (await pdf.getPage(pagina)).getViewport({ scale: 1 })
        proporcoes.push(height / width)
      }
      if (!valendo) return
      setAberto({ dados: bytes, pdf, proporcoes, textos: lerTextos(pdf) })
      contar(proporcoes)
    }
    abrir(dados).catch(falha => {
      if (!valendo) return
      const erro = fraseDaFalha(falha)
      setAberto({ dados, proporcoes: [], textos: [], erro })
      contarFalha(erro)
    })
    return () => {
      valendo = false
      desistir()
    }
  }, [dados])

  // As páginas do arquivo anterior nunca aparecem com os dados do novo.
  return aberto && aberto.dados === dados ? aberto : null
}

const PERTO_PX = 600
const QUASE_TODA = 0.6
const PASSOS_DA_LEITURA = Array.from({ length: 20 }, (_, i) => (i + 1) / 20)

/** A folha mais alta do que a janela nunca lá cabe: lê-se quando ela enche a janela. */
const aVista = ({ intersectionRatio, intersectionRect, rootBounds }: IntersectionObserverEntry): boolean =>
  intersectionRatio >= QUASE_TODA || (!!rootBounds && intersectionRect.height >= QUASE_TODA * rootBounds.height)
const DENSIDADE_MAXIMA = 2

/** O leitor deixa em branco, sem dizer nada, a imagem que não soube ler. */
const faltaImagem = ({ objs, commonObjs }: PDFPageProxy): boolean =>
  [...objs, ...commonObjs].some(([id, dados]) => /img_/.test(id) && !dados)

/**
 * Quem ouve não vê o desenho, nem rola até ele: o texto está por cima da folha inteira, sem se ver nem apanhar o toque, antes de
 * ela chegar perto da tela.
 */
function TextoPorCima({ texto, altura }: { texto: string; altura: number }) {
  const linha = altura / texto.split('\n').length
  return (
    <p
      className="pointer-events-none absolute inset-0 overflow-hidden whitespace-pre opacity-0 select-none"
      style={{ lineHeight: `${linha}px`, fontSize: Math.min(linha, 12) }}
    >
      {texto}
    </p>
  )
}

interface PropsDaPagina extends Pick<Props, 'sobreposicao' | 'aoVerPagina' | 'aoDesenhar'> {
  pdf: PDFDocumentProxy
  numero: number
  rotulo: string
  texto: Promise<string>
  tamanho: TamanhoDaPagina
  paraAssinar: boolean
  aoAbrirArquivo: () => void
}

interface Desenho {
  largura: number
  inteiro: boolean
}

function PaginaDoPdf({ pdf, numero, rotulo, texto, tamanho, sobreposicao, ...props }: PropsDaPagina) {
  const caixa = useRef<HTMLDivElement>(null)
  const tela = useRef<HTMLCanvasElement>(null)
  const [perto, setPerto] = useState(false)
  const [lendo, setLendo] = useState(false)
  const [desenho, setDesenho] = useState<Desenho>()
  const ver = useEffectEvent(() => props.aoVerPagina?.(numero))
  const { w: largura, h: altura } = tamanho
  const desenhada = desenho?.largura === largura
  const inteira = desenhada && desenho.inteiro
  const [lido, setLido] = useState<string>()

  useEffect(() => {
    let valendo = true
    texto.then(todo => valendo && setLido(todo))
    return () => {
      valendo = false
    }
  }, [texto])

  useEffect(() => {
    const margem = `${PERTO_PX}px 0px`
    // A segunda margem vale dentro de uma janela, que é quem rola; o navegador que não a conhece ignora-a.
    const opcoes = { rootMargin: margem, scrollMargin: margem } as IntersectionObserverInit
    const aproximacao = new IntersectionObserver(vistas => {
      if (vistas.some(({ isIntersecting }) => isIntersecting)) setPerto(true)
    }, opcoes)
    const leitura = new IntersectionObserver(vistas => setLendo(aVista(vistas.at(-1)!)), {
      threshold: PASSOS_DA_LEITURA,
    })
    for (const observador of [aproximacao, leitura]) observador.observe(caixa.current!)
    return () => {
      aproximacao.disconnect()
      leitura.disconnect()
    }
  }, [])

  useEffect(() => {
    if (lendo && inteira) ver()
  }, [lendo, inteira])

  const concluir = useEffectEvent((inteiro: boolean) => {
    setDesenho({ largura, inteiro })
    props.aoDesenhar?.(numero, inteiro)
  })

  useEffect(() => {
    if (!perto) return
    let valendo = true
    let parar = () => {}
    async function desenhar(canvas: HTMLCanvasElement): Promise<boolean> {
      const pagina = await pdf.getPage(numero)
      if (!valendo) return false
      const densidade = Math.min(globalThis.devicePixelRatio || 1, DENSIDADE_MAXIMA)
      const viewport = pagina.getViewport({
        scale: (largura / pagina.getViewport({ scale: 1 }).width) * densidade,
      })
      canvas.width = Math.floor(viewport.width)
      canvas.height = Math.floor(viewport.height)
      const pintura = pagina.render({ canvas, viewport })
      parar = () => pintura.cancel()
      await pintura.promise
      return !faltaImagem(pagina)
    }
    desenhar(tela.current!).then(
      inteiro => valendo && concluir(inteiro),
      () => valendo && concluir(false),
    )
    return () => {
      valendo = false
      parar()
    }
  }, [pdf, numero, largura, perto])

  const abrirArquivo = (
    <Botao variante="secundario" onClick={props.aoAbrirArquivo}>
      Abrir o arquivo
    </Botao>
  )
  return (
    <>
      {desenhada && !inteira ? (
        <Aviso papel="alert" className="mb-1" acoes={abrirArquivo}>
          Não consegui mostrar esta página. Abra o arquivo para a ler.
        </Aviso>
      ) : (
        // O programa da pessoa pode reconhecer as letras de uma folha digitalizada.
        props.paraAssinar && lido === '' && <div className="mb-1">{abrirArquivo}</div>
      )}
      <div
        ref={caixa}
        className="relative bg-white shadow-xs ring-1 ring-slate-300"
        style={{ width: largura, height: altura }}
      >
        <canvas ref={tela} role="img" aria-label={rotulo} className="block size-full" />
        {lido && <TextoPorCima texto={lido} altura={altura} />}
        {!desenhada && (
          <div aria-hidden className="absolute inset-0 flex animate-esperar items-center justify-center bg-white">
            <span className="size-6 animate-spin rounded-full border-2 border-slate-200 border-t-slate-500" />
          </div>
        )}
        {sobreposicao && <div className="absolute inset-0">{sobreposicao(numero, tamanho)}</div>}
      </div>
    </>
  )
}

/** As páginas de um PDF, umas sob as outras, na largura que houver; cada uma só se desenha quando chega perto da tela. */
export function PaginasDoPdf(props: Props) {
  const { dados, nome = 'documento', larguraMaxima = 900 } = props
  const { sobreposicao, aoVerPagina, aoDesenhar, aoAbrirArquivo } = props
  const aberto = usePdfAberto(props)
  const [caixa, disponivel] = useLarguraDoConteiner()
  const largura = Math.min(disponivel, larguraMaxima)
  const total = aberto?.proporcoes.length ?? 0
  const notificar = useToast()

  async function abrirArquivo() {
    try {
      if ((await entregarPdf(dados!, nome)) !== 'cancelado') aoAbrirArquivo?.()
    } catch (falha) {
      notificar(mensagemDeErro(falha, 'abrir o arquivo'), 'error')
    }
  }

  return (
    <div ref={caixa} className="w-full min-w-0">
      {dados && !aberto && (
        <p role="status" className="animate-esperar py-12 text-center text-sm text-slate-600">
          Abrindo o documento…
        </p>
      )}
      {aberto?.erro && (
        <Aviso gravidade="impede" papel="alert">
          {aberto.erro}
        </Aviso>
      )}
      {aberto?.pdf && largura > 0 && (
        <div className="mx-auto flex flex-col gap-3" style={{ width: largura }}>
          {aberto.proporcoes.map((proporcao, i) => (
            <div key={i}>
              <PaginaDoPdf
                pdf={aberto.pdf!}
                numero={i + 1}
                rotulo={`Página ${i + 1} de ${total}`}
                texto={aberto.textos[i]!}
                tamanho={{ w: largura, h: Math.round(largura * proporcao) }}
                sobreposicao={sobreposicao}
                aoVerPagina={aoVerPagina}
                aoDesenhar={aoDesenhar}
                paraAssinar={!!aoAbrirArquivo}
                aoAbrirArquivo={abrirArquivo}
              />
              <p aria-hidden className="pt-1 text-center text-xs text-slate-600">
                Página {i + 1} de {total}
              </p>
            </div>
          ))}
        </div>
      )}
    </div>
  )
}
