/*
 * Puts together the television editor: the block catalogue on the left, the wall being edited in
 * the middle, the summary and settings on the right. Panels and colours live in historico, and
 * edits pass through mudar, which records a new state there; what is open and what is selected are
 * local and stay out of the history. The panel, screen and piece in use are looked up again by id
 * at each render. Gestures show a preview first and are recorded when they hand over a layout.
 * Saving goes through guardar, from the button or the shortcut.
 */
import { Plus, Redo2, Undo2 } from 'lucide-react'
import { type KeyboardEvent, useMemo, useRef, useState } from 'react'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useLarguraDoConteiner } from '@/data/ui/graficos/useLarguraDoConteiner'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { SETAS } from '@/data/ui/setas'
import { useAtalhosDeEdicao } from '../../arrumar/useAtalhosDeEdicao'
import { blocosDoPainel } from '../../quadro/arranjo/blocos'
import { idDaPeca, idDoCartao } from '../../quadro/arranjo/idDaPeca'
import { adicionarPeca, moverPeca, redimensionarPeca } from '../../quadro/grade/gradeDaTv'
import { metricasDaGrade } from '../../quadro/grade/metricas'
import type { ConfigDoPainel, PainelTv, PosicaoNaParede, TelaDoPainelTv } from '../../quadro/tipos'
import { duplicarTela, MAXIMO_DE_PAINEIS, novaTela, novoPainelTv } from '../paineisTv'
import { AjustesDoBloco, AjustesDoPainel, AparenciaDaTv } from './AjustesDaTv'
import { CatalogoDeBlocos } from './CatalogoDeBlocos'
import { JanelaDoNovoPainel } from './JanelaDoNovoPainel'
import { ParedeEmEdicao } from './ParedeEmEdicao'
import { foraDaTela, ResumoDaParede } from './ResumoDaParede'
import { TelasDoPainel } from './TelasDoPainel'
import { TV, TvEncolhida, temaDaParede } from './TvEncolhida'
import { type ParedesEmEdicao, useEditorDaTv } from './useEditorDaTv'
import { useGestosDaParede } from './useGestosDaParede'

interface Props {
  config: ConfigDoPainel | null
  marca: { nome: string; logo: string; cor: string }
}

export function EditorDaTv({ config, marca }: Props) {
  const { historico, sujo, salvando, porGuardar, salvar } = useEditorDaTv(config)
  const { paineis, cores } = historico.atual
  const [aberto, abrir] = useState({ painelId: '', telaId: '' })
  const [selecionada, selecionar] = useState('')
  const [criando, setCriando] = useState(false)
  const [caixa, larguraDaCaixa] = useLarguraDoConteiner()
  const grade = useRef<HTMLDivElement>(null)
  const { gravar } = useGravacao()
  const avisar = useToast()

  // An id that no longer exists, as after removing the panel or undoing its creation, falls back
  // to the first one. The ! relies on there being at least one panel and one screen, which is why
  // the remove buttons are switched off when a single one is left.
  const painel = paineis.find(({ id }) => id === aberto.painelId) ?? paineis[0]!
  const tela = painel.telas.find(({ id }) => id === aberto.telaId) ?? painel.telas[0]!
  const catalogo = useMemo(() => blocosDoPainel(config), [config])
  const blocos = useMemo(() => new Map(catalogo.map(bloco => [bloco.id, bloco])), [catalogo])
  const tema = useMemo(() => temaDaParede(cores, marca.cor), [cores, marca.cor])

  // Lays paineis, cores or both over what historico.ler() returns, so a change of colours keeps
  // the panels and the other way round.
  const mudar = (parte: Partial<ParedesEmEdicao>, chave?: string) =>
    historico.registrar({ ...historico.ler(), ...parte }, { chave })
  // Finds the panel by reference, so painel must come from this same render's paineis. The new
  // list starts from that render too: of two calls in one handler, the second would drop the
  // first, so join the changes in one call.
  const mudarPainel = (novos: Partial<PainelTv>, chave?: string) =>
    mudar({ paineis: paineis.map(um => (um === painel ? { ...um, ...novos } : um)) }, chave)
  const mudarTela = (novos: Partial<TelaDoPainelTv>, chave?: string) =>
    mudarPainel({ telas: painel.telas.map(uma => (uma === tela ? { ...uma, ...novos } : uma)) }, chave)
  const mostrar = (painelId: string, telaId: string) => {
    abrir({ painelId, telaId })
    // The selection names a piece of the screen being left.
    selecionar('')
  }

  // Screen pixels per television pixel: a box half as wide as TV.largura gives 0.5. With a width
  // of 0 the wall is not drawn.
  const escala = larguraDaCaixa / TV.largura
  // Measured in the television's own pixels, without the scale, which goes to the gestures as a
  // separate value.
  const metricas = metricasDaGrade(TV.largura - TV.margens, TV.altura - TV.cabecalho - TV.margens, tela.linhas)
  const gestos = useGestosDaParede({
    grade,
    layout: tela.layout,
    metricas,
    escala,
    aoMudar: (layout, id) => {
      mudarTela({ layout })
      selecionar(id)
    },
  })
  // During a gesture the wall and the summary show the preview, while peca below still comes from
  // the recorded layout.
  const layout = gestos.previa ?? tela.layout
  // Undefined when nothing is selected or when an undo took the piece away; the block settings
  // then disappear and the arrows do nothing.
  const peca = tela.layout.find(({ id }) => id === selecionada)

  // Lays the given values over the current piece, so { h: 3 } keeps x, y and w, and leaves
  // moverPeca to produce the resulting layout. The size fields and the arrow keys both come
  // through here.
  const porLugar = (lugar: Partial<PosicaoNaParede>) =>
    peca && mudarTela({ layout: moverPeca(tela.layout, peca.id, { ...peca, ...lugar }) })
  function tirar() {
    mudarTela({ layout: tela.layout.filter(({ id }) => id !== selecionada) })
    selecionar('')
  }
  function prender(empresaId: string) {
    if (!peca) return
    // The company is part of the piece id, so changing it renames the piece, and the selection has
    // to follow the new id.
    const id = idDaPeca(idDoCartao(peca.id), empresaId)
    // Two pieces with the same id could not be told apart by selection or removal. The piece
    // itself is left out of the check, so choosing its current company raises no error.
    if (tela.layout.some(uma => uma !== peca && uma.id === id))
      return avisar('Este bloco já está na parede para essa empresa.', 'error')
    mudarTela({ layout: tela.layout.map(uma => (uma === peca ? { ...uma, id } : uma)) })
    selecionar(id)
  }

  function aoTeclar(evento: KeyboardEvent) {
    // A seta que abre uma lista de opções não move o bloco, e o que se tecla numa janela aberta por cima é dela.
    if (evento.defaultPrevented || evento.target instanceof HTMLInputElement) return
    // React carries events up the component tree, even out of a portal, so a key pressed in a
    // dialog drawn elsewhere in the page can arrive here; the DOM check drops it.
    if (!evento.currentTarget.contains(evento.target as Node)) return
    if (evento.key === 'Escape') {
      // One Escape does one thing: during a drag it drops the drag, and another press is needed to
      // clear the selection.
      if (gestos.arrastando) gestos.largar()
      else selecionar('')
    }
    if (!peca) return
    const passo = SETAS[evento.key]
    if (passo) {
      evento.preventDefault()
      const [dx, dy] = passo
      // With a step of [1, 0], a piece at x 3, y 2 is asked to go to x 4, y 2; with Shift the same
      // step goes to its se corner instead.
      porLugar(evento.shiftKey ? redimensionarPeca(peca, 'se', dx, dy) : { x: peca.x + dx, y: peca.y + dy })
    } else if (evento.key === 'Delete') tirar()
  }

  const guardar = () =>
    gravar(async () => {
      await salvar()
      return 'Televisões salvas.'
    }, 'salvar as televisões')
  // salvar comes after the spread so that the shortcut saves through gravar, like the button.
  useAtalhosDeEdicao({ ...historico, salvar: guardar })

  async function tirarPainel() {
    const certo = await pedirConfirmacao({
      titulo: `Tirar o painel ${painel.nome}?`,
      mensagem: 'A televisão que o mostra passa a mostrar o primeiro da lista, depois de você salvar.',
      confirmar: 'Tirar o painel',
      tom: 'perigo',
    })
    // aberto still holds the removed id when this panel was opened by id, so the next render falls
    // back to the first panel.
    if (certo) mudar({ paineis: paineis.filter(um => um !== painel) })
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: só recebe as teclas que sobem do que está dentro.
    <div
      className="grid h-[calc(100dvh-3.5rem)] grid-cols-[17rem_minmax(0,1fr)_17rem] overflow-hidden"
      // Um clique na parede traz o foco para cá, e com ele as teclas.
      tabIndex={-1}
      onKeyDown={aoTeclar}
    >
      <CatalogoDeBlocos
        catalogo={catalogo}
        naParede={tela.layout.map(({ id }) => id)}
        selecionada={selecionada}
        aoSelecionar={selecionar}
        aoAcrescentar={bloco => {
          mudarTela({ layout: adicionarPeca(tela.layout, bloco) })
          selecionar(bloco.id)
        }}
        aoArrastar={gestos.trazer}
      />
      <div className="flex min-h-0 flex-col gap-3 overflow-y-auto p-3">
        <div className="flex flex-wrap items-center gap-2">
          <div className="w-52">
            <Selecao
              aria-label="Painel"
              opcoes={paineis}
              value={painel.id}
              aoEscolher={painelId => mostrar(painelId, '')}
            />
          </div>
          <Botao
            variante="secundario"
            icone={<Plus size={16} />}
            disabled={paineis.length >= MAXIMO_DE_PAINEIS}
            onClick={() => setCriando(true)}
          >
            Novo painel
          </Botao>
          <BotaoIcone title="Desfazer" disabled={!historico.podeDesfazer} onClick={historico.desfazer}>
            <Undo2 aria-hidden size={18} />
          </BotaoIcone>
          <BotaoIcone title="Refazer" disabled={!historico.podeRefazer} onClick={historico.refazer}>
            <Redo2 aria-hidden size={18} />
          </BotaoIcone>
          <span role="status" className="ml-auto text-sm text-amber-800">
            {sujo && 'Alterações não salvas.'}
          </span>
          <Botao disabled={!(sujo || porGuardar) || salvando} onClick={guardar}>
            {salvando ? 'Salvando…' : 'Salvar'}
          </Botao>
        </div>
        <TelasDoPainel
          painel={painel}
          aberta={tela}
          aoAbrir={telaId => mostrar(painel.id, telaId)}
          aoCriar={() => {
            const nova = novaTela(painel.telas)
            mudarPainel({ telas: [...painel.telas, nova] })
            mostrar(painel.id, nova.id)
          }}
        />
        <div ref={caixa} className="shrink-0">
          {escala > 0 && (
            <TvEncolhida painel={painel} marca={marca} tema={tema} escala={escala}>
              <ParedeEmEdicao
                grade={grade}
                layout={layout}
                linhas={tela.linhas}
                metricas={metricas}
                blocos={blocos}
                selecionada={selecionada}
                arrastando={gestos.arrastando}
                clara={tema.paleta.claro}
                aoMover={(qual, evento) => {
                  // O número que se digitava é do bloco de antes.
                  if (document.activeElement instanceof HTMLInputElement) document.activeElement.blur()
                  // The blur has to come before this: it makes CampoNumerico deliver the typed
                  // number, which must reach the piece still selected.
                  selecionar(qual.id)
                  gestos.mover(qual, evento)
                }}
                aoEsticar={gestos.esticar}
              />
            </TvEncolhida>
          )}
        </div>
      </div>
      <ResumoDaParede
        layout={layout}
        linhas={tela.linhas}
        fora={foraDaTela(layout, tela.linhas)}
        titulos={new Map(tela.layout.map(({ id }) => [id, blocos.get(idDoCartao(id))?.titulo ?? id]))}
        aoSelecionar={selecionar}
      >
        {peca && (
          <AjustesDoBloco
            peca={peca}
            bloco={blocos.get(idDoCartao(peca.id))}
            aoMedir={porLugar}
            aoPrender={prender}
            aoTirar={tirar}
          />
        )}
        <AjustesDoPainel
          painel={painel}
          tela={tela}
          aoMudarPainel={mudarPainel}
          aoMudarTela={mudarTela}
          aoDuplicarTela={() => {
            const { paineis: novos, telaId } = duplicarTela(paineis, painel.id, tela.id)
            // Without a telaId there is no copy to open, and leaving here keeps the attempt out of
            // the history.
            if (!telaId) return
            mudar({ paineis: novos })
            mostrar(painel.id, telaId)
          }}
          aoTirarTela={
            painel.telas.length > 1 ? () => mudarPainel({ telas: painel.telas.filter(uma => uma !== tela) }) : undefined
          }
          aoTirarPainel={paineis.length > 1 ? tirarPainel : undefined}
        />
        <AparenciaDaTv cores={cores} aoMudar={novas => mudar({ cores: novas }, 'cores')} />
      </ResumoDaParede>
      {criando && (
        <JanelaDoNovoPainel
          aoFechar={() => setCriando(false)}
          aoCriar={(modeloId, nome) => {
            const { paineis: novos, painelId } = novoPainelTv(paineis, catalogo, modeloId, nome)
            mudar({ paineis: novos })
            mostrar(painelId ?? '', '')
            setCriando(false)
          }}
        />
      )}
    </div>
  )
}
