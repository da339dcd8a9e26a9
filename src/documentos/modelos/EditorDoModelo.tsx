/*
 * Shows the editor of one document template, with the sheet beside a panel that becomes a drawer
 * on narrow screens. The template being edited lives in the undo history, while salvo holds the
 * one last recorded with its version, and comparing the two tells whether anything is left to
 * save. The sheet, the panel and the name field all edit through mudar, so undo covers them alike.
 * salvar updates salvo before the server answers and puts it back if the request fails. Refs hold
 * what must be read at the moment of an event or after a wait: the current template and the field
 * with the cursor.
 */
import { ArrowLeft, Eye, History, PanelRight, Redo2, Undo2 } from 'lucide-react'
import { type KeyboardEvent, useDeferredValue, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { GuiaDaTela } from '@/comunicacao/ajuda/naTela/guia/GuiaDaTela'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Pagina } from '@/data/ui/pagina/Pagina'
import { lerFalha } from '@/sessao/erros/falha'
import { motivoDoErro } from '@/sessao/erros/frases'
import { useHistoricoDeEdicao } from '../editor/historicoDeEdicao'
import { foiGravadoPorOutro } from './direitos'
import type { CampoComCursor } from './folha/EditorDeTextoComCampos'
import { FolhaDoModelo } from './folha/FolhaDoModelo'
import { ListaDeProblemas } from './folha/ListaDeProblemas'
import { type AutorDoModelo, gravarModeloDeDocumento } from './guardar/gravarModeloDeDocumento'
import { comoSeGrava, fraseDosImpedimentos, notaDaGravacao, problemasDaFolha } from './guardar/salvarModeloNoEditor'
import { limitesDoModelo, type ModeloDeDocumento } from './modelo'
import { PainelLateral, type ParteDoPainel } from './PainelLateral'
import { perguntaNova } from './paineis/mudarPerguntas'
import { SeloDoModelo } from './SeloDoModelo'

interface Props {
  /** Nulo num modelo que ainda não se gravou. */
  id: string | null
  /**
   * inicial and versaoInicial fill the state on the first render only; changing them later does
   * not replace what is being edited.
   */
  inicial: ModeloDeDocumento
  versaoInicial: number
  empresas: readonly Empresa[]
  autor: AutorDoModelo
  aoVoltar: () => void
  /** O modelo novo ganhou id. */
  aoNascer: (id: string) => void
}

/**
 * 'campos' and 'publicar' match data-guia attributes below. 'campos' is on both the side panel and
 * the button that opens the drawer, and the screen width shows just one of them.
 */
const GUIA = [
  {
    alvo: 'folha',
    titulo: 'A folha',
    texto: 'Escreva aqui o que sai no papel. Clique num bloco para mudar o lugar dele ou dizer quando sai.',
  },
  {
    alvo: 'campos',
    titulo: 'Os campos',
    texto: 'O nome da pessoa, o CNPJ, a data: clique num deles para pô-lo no texto.',
  },
  { alvo: 'acrescentar', titulo: 'Mais um bloco', texto: 'Cláusulas, listas, quadros, assinaturas e imagens.' },
  { alvo: 'publicar', titulo: 'Publicar', texto: 'Só um modelo publicado pode ser emitido.' },
]

/** No endereço, no lugar do id de um modelo que ainda não existe. */
export const MODELO_NOVO = 'novo'

/** Sem a situação, que não se escreve na folha: é a do botão com que se grava. */
const conteudoDe = (modelo: ModeloDeDocumento): string => JSON.stringify({ ...comoSeGrava(modelo), situacao: null })

/** Num modelo que ainda não se gravou, o título do papel segue o nome, até alguém o escrever. */
const comNome = (modelo: ModeloDeDocumento, nome: string, ehNovo: boolean): ModeloDeDocumento => ({
  ...modelo,
  nome,
  titulo: ehNovo && modelo.titulo === modelo.nome ? nome : modelo.titulo,
})

export function EditorDoModelo({ id, inicial, versaoInicial, empresas, autor, aoVoltar, aoNascer }: Props) {
  const notify = useToast()
  const avisar = (frase: string) => notify(frase, 'error')
  const { estado, definir, mudar: editar, desfazer, refazer, podeDesfazer, podeRefazer } = useHistoricoDeEdicao(inicial)
  // The history type admits null, but here it starts with inicial and receives only whole
  // templates, so the fallback is there for the type.
  const modelo = estado ?? inicial
  // Takes the whole new template, built from the one in this render. Of two calls in the same
  // render, the second would erase what the first changed. texto is the group name that joins
  // consecutive keystrokes into one undo step.
  const mudar = (novo: ModeloDeDocumento, texto?: string) => editar(() => novo, texto)
  // Template and version change together, so the version sent always belongs to the template it is
  // compared with.
  const [salvo, setSalvo] = useState({ modelo: inicial, versao: versaoInicial })
  const [escolhido, escolher] = useState<string | null>(null)
  const [parte, mostrar] = useState<ParteDoPainel>('campos')
  const [gaveta, setGaveta] = useState(false)
  const aoLado = useRef<HTMLElement>(null)
  // A ref and not a state, because moving the cursor from field to field does not need a new
  // render.
  const comFoco = useRef<CampoComCursor | null>(null)
  const [gravadoPorOutro, setGravadoPorOutro] = useState('')
  const { gravar, gravando } = useGravacao({ frase: erro => `Não consegui gravar: ${motivoDoErro(erro)}.` })
  // Kept apart from the comparison so that typing serialises only the template on the sheet, and
  // not the recorded one again.
  const conteudoSalvo = useMemo(() => conteudoDe(salvo.modelo), [salvo])
  const alterado = useMemo(() => conteudoDe(modelo) !== conteudoSalvo, [modelo, conteudoSalvo])
  /** Nulo, depois de sair do editor. */
  const naFolha = useRef<ModeloDeDocumento | null>(modelo)
  // With no dependency list it runs after each render, and the cleanup's null is replaced at once
  // by the new template. Only on leaving the editor does the null remain, which is how salvar
  // finds out after its wait.
  useLayoutEffect(() => {
    naFolha.current = modelo
    return () => {
      naFolha.current = null
    }
  })
  // The check may lag behind the typing so as not to hold it up. salvar does not rely on this
  // list: it checks modelo itself.
  const aConferir = useDeferredValue(modelo)
  const problemas = useMemo(() => problemasDaFolha(aConferir), [aConferir])
  usePerguntaAoSair({
    alterada: alterado,
    salvando: gravando,
    // An address that keeps the same modelo is still this editor, so changing other parameters
    // does not count as leaving. A template without id is compared with 'novo'.
    saiDoRegistro: destino => new URLSearchParams(destino.search).get('modelo') !== (id ?? MODELO_NOVO),
  })

  // Checks, records and then reconciles the sheet. modelo is the one from the render in which the
  // button was pressed, so after the wait it can be compared with naFolha to see whether someone
  // went on typing.
  async function salvar(situacao: 'rascunho' | 'publicado') {
    // Applies to drafts as well as to publishing: with an impediment nothing is sent.
    const impedimentos = fraseDosImpedimentos(modelo)
    if (impedimentos) return avisar(impedimentos)
    const novo = comoSeGrava({ ...modelo, situacao })
    // Kept for two uses: the version the request starts from, and what to go back to if it fails.
    const antes = salvo
    await gravar(async () => {
      // Já como gravado: enquanto se espera pelo servidor, a tela não diz que há mudanças por salvar.
      setSalvo({ modelo: novo, versao: antes.versao + 1 })
      setGravadoPorOutro('')
      try {
        const nota = notaDaGravacao(antes.modelo.situacao, situacao)
        // Sends the version from before the optimistic update: with version 3 recorded, salvo
        // already says 4 while 3 is what goes as versaoAnterior.
        const feito = await gravarModeloDeDocumento({ id, modelo: novo, versaoAnterior: antes.versao, nota, autor })
        // Quem continuou a escrever não perde o que escreveu.
        if (naFolha.current === modelo) definir(novo)
        // Quem já saiu daqui fica onde está.
        if (!id && naFolha.current) aoNascer(feito.id)
      } catch (erro) {
        // Restores template and version together, so that the changes count as unsaved again and a
        // new attempt starts from the same version.
        setSalvo(antes)
        // Only the conflict with someone else's saving is handled here, as a notice that stays on
        // the page. Other failures go on to gravar, which has its own sentence for them.
        if (!foiGravadoPorOutro(erro)) throw erro
        setGravadoPorOutro(lerFalha(erro).frase)
        // Null takes the place of the success sentence, since nothing was recorded.
        return null
      }
      return situacao === 'publicado' ? 'Modelo publicado. Já pode ser emitido.' : 'Rascunho gravado.'
    })
  }

  /** Onde o painel não cabe ao lado da folha, abre por cima dela. */
  function abrirNoPainel(qual: ParteDoPainel) {
    mostrar(qual)
    // An element hidden by CSS has no client rects, so a length of zero means that the side panel
    // is not displayed and the drawer has to open. Measuring it avoids repeating the width limit
    // here.
    setGaveta(!aoLado.current?.getClientRects().length)
  }

  function irAoBloco(blocoId: string) {
    escolher(blocoId)
    // CSS.escape keeps quotes or other special characters in the id from breaking the selector.
    const bloco = document.querySelector<HTMLElement>(`[data-bloco="${CSS.escape(blocoId)}"]`)
    bloco?.scrollIntoView({ block: 'center', behavior: 'smooth' })
    // preventScroll stops the focus from jumping to the field and cutting the smooth scroll short.
    // A block without a text field is only scrolled to.
    bloco?.querySelector<HTMLElement>('[role=textbox]')?.focus({ preventScroll: true })
  }

  function aoTeclar(evento: KeyboardEvent) {
    // Alt is left out because on some keyboards AltGr arrives as Ctrl with Alt, and is used to
    // type characters.
    if (!(evento.ctrlKey || evento.metaKey) || evento.altKey) return
    // With Shift held the key comes as "Z", hence the lower case.
    const tecla = evento.key.toLowerCase()
    // Ctrl or Cmd with Z undoes; with Shift and Z, or with Y, it redoes. Other keys go on to the
    // browser.
    const voltar = tecla === 'z' && !evento.shiftKey
    if (!voltar && tecla !== 'y' && tecla !== 'z') return
    // O desfazer do navegador só conhece o campo em que se está.
    evento.preventDefault()
    if (voltar) desfazer()
    else refazer()
  }

  // The same element is placed in the side column and in the drawer, so the open tab is held in
  // this component and both show the same one.
  const painel = (
    <PainelLateral
      id={id}
      modelo={modelo}
      mudar={mudar}
      empresas={empresas}
      parte={parte}
      mostrar={mostrar}
      inserir={chave => {
        // The warning covers two cases: no field has registered yet, or the registered one did not
        // accept the insertion. The drawer closes either way, leaving the text in view.
        if (!comFoco.current?.inserir(chave)) avisar('Clique antes no texto, onde o campo deve entrar.')
        setGaveta(false)
      }}
      criarPergunta={() => {
        // At the limit no question is added, but the tab still opens.
        if (modelo.campos.length < limitesDoModelo.campos)
          mudar({ ...modelo, campos: [...modelo.campos, perguntaNova(modelo.campos)] })
        mostrar('perguntas')
      }}
      restaurar={(daVersao, versao) => {
        // Restoring is an ordinary change on the sheet: it can be undone, and nothing is recorded
        // until someone saves.
        mudar(daVersao)
        setGaveta(false)
        notify(`A versão ${versao} está na folha. Grave para ela voltar a valer.`)
      }}
    />
  )

  return (
    <Pagina>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: só recebe as teclas de desfazer, que valem na tela inteira. */}
      <div onKeyDown={aoTeclar} className="flex flex-col gap-4">
        <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
          <BotaoIcone title="Voltar aos modelos" onClick={aoVoltar}>
            <ArrowLeft aria-hidden size={20} />
          </BotaoIcone>
          <input
            aria-label="Nome do modelo"
            placeholder="Nome do modelo"
            maxLength={limitesDoModelo.nome}
            value={modelo.nome}
            onChange={({ target }) => mudar(comNome(modelo, target.value, !id), 'nome')}
            className="campo min-w-0 flex-1 basis-52 text-base font-semibold"
          />
          <SeloDoModelo situacao={salvo.modelo.situacao} />
          <span className="flex items-center">
            <BotaoIcone title="Desfazer" disabled={!podeDesfazer} onClick={desfazer}>
              <Undo2 aria-hidden size={18} />
            </BotaoIcone>
            <BotaoIcone title="Refazer" disabled={!podeRefazer} onClick={refazer}>
              <Redo2 aria-hidden size={18} />
            </BotaoIcone>
            <BotaoIcone title="Ver o papel" onClick={() => abrirNoPainel('papel')}>
              <Eye aria-hidden size={18} />
            </BotaoIcone>
            <BotaoIcone title="Versões" onClick={() => abrirNoPainel('versoes')}>
              <History aria-hidden size={18} />
            </BotaoIcone>
          </span>
          <span className="flex flex-wrap items-center gap-2">
            <span className="max-sm:order-last">
              <GuiaDaTela passos={GUIA} />
            </span>
            <Botao
              variante="secundario"
              disabled={gravando}
              title={
                salvo.modelo.situacao === 'publicado'
                  ? 'O modelo deixa de poder ser emitido, até ser publicado de novo.'
                  : undefined
              }
              onClick={() => void salvar('rascunho')}
            >
              Gravar rascunho
            </Botao>
            <Botao data-guia="publicar" disabled={gravando} onClick={() => void salvar('publicado')}>
              {gravando ? 'Gravando…' : 'Publicar'}
            </Botao>
          </span>
        </div>
        {gravadoPorOutro && (
          <Aviso gravidade="impede" papel="alert">
            {gravadoPorOutro}
          </Aviso>
        )}
        <div className="grid items-start gap-5 lg:grid-cols-[minmax(0,1fr)_24rem]">
          <div className="flex min-w-0 flex-col gap-4">
            <ListaDeProblemas problemas={problemas} irAoBloco={irAoBloco} />
            <FolhaDoModelo
              modelo={modelo}
              mudar={mudar}
              registrarFoco={campo => {
                // Keeps the field handed over by the sheet, so that a click in the panel knows
                // where to insert.
                comFoco.current = campo
              }}
              escolhido={escolhido}
              escolher={escolher}
              avisar={avisar}
            />
          </div>
          <aside
            ref={aoLado}
            data-guia="campos"
            aria-label="Campos e ajustes"
            className="cartao sticky top-4 max-h-[calc(100dvh-6rem)] overflow-y-auto max-lg:hidden"
          >
            {painel}
          </aside>
        </div>
        <div className="sticky bottom-3 flex justify-end lg:hidden">
          <Botao
            variante="secundario"
            data-guia="campos"
            icone={<PanelRight aria-hidden size={16} />}
            onClick={() => setGaveta(true)}
            className="shadow-lg"
          >
            Campos e ajustes
          </Botao>
        </div>
        <Gaveta aberto={gaveta} aoFechar={() => setGaveta(false)} titulo="Campos e ajustes" alterada={false}>
          {painel}
        </Gaveta>
      </div>
    </Pagina>
  )
}
