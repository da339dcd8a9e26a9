/*
 * Edits one band of the paper without owning the drawing: changes go up through aoMudar as
 * functions of the current drawing, and the result comes back as a prop. Local state covers the
 * selection, snapping, zoom and the texts that overflow. Edits funnel through mudarFaixa, with
 * mudarElementos and its narrower forms built on it. The toolbar, canvas, side panel and layer
 * list share one selection. Chosen image files go to useImagensDaFaixa, which is given inserir and
 * trocar to put the result in the drawing.
 */
import { useCallback, useRef, useState } from 'react'
import { SeletorDeArquivo } from '@/data/arquivos/SeletorDeArquivo'
import {
  ALTURA_MAXIMA_DO_RODAPE,
  ALTURA_MAXIMA_DO_TOPO,
  ALTURA_MINIMA_DA_FAIXA,
  type DesenhoDoLayout,
  type ElementoDoLayout,
  type FaixaDoLayout,
  type ImagemDoLayout,
  LARGURA_DA_FAIXA,
  MAXIMO_DE_ELEMENTOS,
} from '@/data/papel/desenho'
import type { DadosDaFaixa } from '@/data/papel/faixas'
import { useToast } from '@/data/ui/avisos/toasts'
import type { AcaoDoMenu } from '@/data/ui/janelas/MenuDeAcoes'
import { Cor, Numero } from '../../editor/controles'
import { alinharElementos, distribuirElementos, ordenarCamadas } from '../../editor/geometria'
import { apagarElementos } from './arrasto'
import { BarraDaFaixa } from './BarraDaFaixa'
import { Camadas } from './Camadas'
import type { QualFaixa } from './FaixaDesenhada'
import {
  type AssinaturaSalva,
  colocarNoMeio,
  FORMAS_NOVAS,
  idNovo,
  LINHA_NOVA,
  LOGO_NOVO,
  NOMES_DAS_FORMAS,
  TEXTO_NOVO,
} from './novosElementos'
import { ID_DO_TEXTO, PainelDoElemento } from './PainelDoElemento'
import { TelaDaFaixa } from './TelaDaFaixa'
import { useImagensDaFaixa } from './useImagensDaFaixa'

/**
 * Gives React time to render the panel of a newly inserted text before its field is looked up by
 * id.
 */
const FOCO_NO_TEXTO_MS = 50
const AMPLIACOES = [1, 1.5, 2, 3] as const
const ALTURA_MAXIMA = { topo: ALTURA_MAXIMA_DO_TOPO, rodape: ALTURA_MAXIMA_DO_RODAPE }

interface Props {
  desenho: DesenhoDoLayout
  qual: QualFaixa
  dados: DadosDaFaixa
  assinaturas: readonly AssinaturaSalva[]
  /** Mudanças seguidas do mesmo grupo são um passo só do desfazer. */
  aoMudar: (mudanca: (desenho: DesenhoDoLayout) => DesenhoDoLayout, grupo?: string) => void
}

/** Uma faixa do papel por vez: a tela em que se arrasta e, ao lado, o que está selecionado. */
export function EditorDaFaixa({ desenho, qual, dados, assinaturas, aoMudar }: Props) {
  const notify = useToast()
  const [marcados, setSelecao] = useState<string[]>([])
  const [encaixar, setEncaixar] = useState(true)
  // An index into AMPLIACOES, not a factor: 0 means 1x and 3 means 3x. At 3 the next entry is
  // undefined, so the toolbar gets null for zooming in; at 0 it gets null for zooming out.
  const [perto, setPerto] = useState(0)
  // Ids of texts that do not fit their box, reported by the canvas; the side panel uses them to
  // show its warning.
  const [sobras, setSobras] = useState<readonly string[]>([])
  const seletor = useRef<HTMLInputElement>(null)
  // Carries the image to be replaced from the click to the moment a file is chosen. It is a ref
  // because nothing on screen depends on it.
  const aTrocar = useRef<ImagemDoLayout>(undefined)
  const { corDaMarca } = dados
  // The band must exist: a drawing may have no rodape, and the destructuring just below would
  // throw. The parent has to mount this editor only for a band that is present.
  const faixa = desenho[qual]!
  const { elementos, altura } = faixa
  const area = { w: LARGURA_DA_FAIXA, h: altura }
  // Desfazer pode levar embora o que estava selecionado.
  const selecionados = elementos.filter(({ id }) => marcados.includes(id))
  // Rebuilt from the elements still present, so it drops ids that undo removed and follows layer
  // order rather than click order. Use this, not marcados, when acting on the selection.
  const selecao = selecionados.map(({ id }) => id)
  const unico = selecionados.length === 1 ? selecionados[0] : undefined

  // Merges the returned fields into the band as it stands when aoMudar runs the function, not as
  // it was rendered, so successive edits do not overwrite each other. If the band is gone by then,
  // the drawing is returned unchanged.
  const mudarFaixa = (mudanca: (faixa: FaixaDoLayout) => Partial<FaixaDoLayout>, grupo?: string) =>
    aoMudar(atual => {
      const daqui = atual[qual]
      return daqui ? { ...atual, [qual]: { ...daqui, ...mudanca(daqui) } } : atual
    }, grupo)
  const mudarElementos = (mudanca: (elementos: ElementoDoLayout[]) => ElementoDoLayout[], grupo?: string) =>
    mudarFaixa(atual => ({ elementos: mudanca(atual.elementos) }), grupo)
  // The undo group is the id plus the names of the changed fields. Typing in one text repeats
  // "id:conteudo" and counts as a single step, while moving on to its colour gives "id:cor" and
  // starts another.
  const mudarElemento = (id: string, campos: Partial<ElementoDoLayout>) =>
    mudarElementos(
      atuais => atuais.map(e => (e.id === id ? ({ ...e, ...campos } as ElementoDoLayout) : e)),
      `${id}:${Object.keys(campos)}`,
    )
  // Takes a function so that a change can depend on the element it lands on. It passes no undo
  // group.
  const mudarSelecionados = (campos: (elemento: ElementoDoLayout) => Partial<ElementoDoLayout>) =>
    mudarElementos(atuais =>
      atuais.map(e => (selecao.includes(e.id) ? ({ ...e, ...campos(e) } as ElementoDoLayout) : e)),
    )

  // All or nothing: if the new elements would push the band past the limit, none goes in and the
  // selection stays as it was. Otherwise they are appended, which puts them in front, and become
  // the selection.
  function inserir(novos: ElementoDoLayout[]) {
    if (elementos.length + novos.length > MAXIMO_DE_ELEMENTOS)
      return notify(`Uma faixa leva até ${MAXIMO_DE_ELEMENTOS} elementos. Apague algum antes.`, 'error')
    mudarElementos(atuais => [...atuais, ...novos])
    setSelecao(novos.map(({ id }) => id))
    if (novos.length === 1 && novos[0]!.tipo === 'texto')
      setTimeout(() => {
        // The field exists only while a single text is selected and its panel is mounted. If the
        // user has moved on within the delay, the lookup gives null and the optional calls do
        // nothing.
        const campo = document.getElementById(ID_DO_TEXTO) as HTMLTextAreaElement | null
        campo?.focus()
        campo?.select()
      }, FOCO_NO_TEXTO_MS)
  }
  // Returns a click handler, so the element is built and centred when the menu item is clicked,
  // using the band height of the latest render.
  const novo = (elemento: Parameters<typeof colocarNoMeio>[0]) => () => inserir([colocarNoMeio(elemento, altura)])

  const imagens = useImagensDaFaixa({
    desenho,
    qual,
    corDaMarca,
    inserir,
    // The image keeps the id of the one it replaces, so the merge lands on that element and its
    // layer and the selection are preserved.
    trocar: imagem => mudarElemento(imagem.id, imagem),
  })
  // Writes the ref on every opening, even with undefined. Otherwise a cancelled replacement would
  // leave its target behind and the next insertion would be treated as a replacement.
  const escolherImagem = (noLugarDe?: ImagemDoLayout) => {
    aTrocar.current = noLugarDe
    seletor.current?.click()
  }

  function apagar() {
    const { elementos: restam, ficaram, recado } = apagarElementos(elementos, selecao)
    // When nothing could be removed, the drawing is left alone, so no empty step enters the undo
    // history.
    if (restam.length < elementos.length) mudarElementos(() => restam)
    // What refused to go stays selected, so the user can see which elements the message is about.
    setSelecao(ficaram.map(({ id }) => id))
    if (recado) notify(recado, 'error')
  }

  const grupos = new Set(selecionados.map(({ grupo }) => grupo))
  // True only when the whole selection belongs to one group. Groups g1, g1 give {g1} and count as
  // grouped; g1 and null give two entries, and null alone means no group, so both offer Agrupar.
  const agrupados = selecionados.length > 0 && grupos.size === 1 && !grupos.has(null)
  const agrupar = () => {
    // The id is made once, outside the per-element function; made inside, every element would land
    // in a group of its own.
    const grupo = agrupados ? null : idNovo('g')
    mudarSelecionados(() => ({ grupo }))
  }
  const travar = () => {
    // A mixed selection is locked first: one locked and one unlocked element both end up locked.
    // Only when all are already locked does the click unlock them.
    const travado = selecionados.some(e => !e.travado)
    mudarSelecionados(() => ({ travado }))
  }

  const aInserir: AcaoDoMenu[] = [
    { id: 'texto', rotulo: 'Texto', aoClicar: novo(TEXTO_NOVO) },
    { id: 'linha', rotulo: 'Linha', aoClicar: novo(LINHA_NOVA) },
    ...FORMAS_NOVAS.map(forma => ({
      id: forma.forma,
      rotulo: NOMES_DAS_FORMAS[forma.forma],
      aoClicar: novo(forma),
    })),
    { id: 'logo', rotulo: 'Logo da empresa', aoClicar: novo(LOGO_NOVO) },
    { id: 'imagem', rotulo: 'Imagem do aparelho…', aoClicar: () => escolherImagem() },
    ...assinaturas.map((assinatura, i) => ({
      id: `assinatura-${i}`,
      rotulo: `Assinatura de ${assinatura.nome}`,
      descricao: assinatura.cargo,
      aoClicar: () => void imagens.assinar(assinatura),
    })),
  ]

  // Must keep a stable identity, because FaixaDesenhada redraws and measures again whenever its
  // aoSobrar changes. Returning the previous array for equal ids lets React skip the update; a
  // fresh array after each measurement would cause needless renders.
  const aoSobrar = useCallback((ids: string[]) => setSobras(antes => (antes.join() === ids.join() ? antes : ids)), [])

  return (
    <div className="grid items-start gap-4 lg:grid-cols-[minmax(0,1fr)_20rem]">
      <div className="flex min-w-0 flex-col gap-3">
        <BarraDaFaixa
          inserir={aInserir}
          selecionados={selecao.length}
          agrupados={agrupados}
          encaixar={encaixar}
          aoEncaixar={setEncaixar}
          aoAproximar={AMPLIACOES[perto + 1] ? () => setPerto(perto + 1) : null}
          aoAfastar={perto > 0 ? () => setPerto(perto - 1) : null}
          aoAlinhar={modo => mudarElementos(atuais => alinharElementos(atuais, selecao, modo, area))}
          aoDistribuir={eixo => mudarElementos(atuais => distribuirElementos(atuais, selecao, eixo))}
          aoOrdenar={modo => mudarElementos(atuais => ordenarCamadas(atuais, selecao, modo))}
          aoAgrupar={agrupar}
          aoTravar={travar}
          aoApagar={apagar}
        />
        <TelaDaFaixa
          desenho={desenho}
          qual={qual}
          dados={dados}
          selecao={selecao}
          encaixar={encaixar}
          ampliacao={AMPLIACOES[perto]!}
          aoSelecionar={setSelecao}
          aoMudar={(novos, grupo) => mudarElementos(() => novos, grupo)}
          aoApagar={apagar}
          aoSobrar={aoSobrar}
        />
        <div className="flex flex-wrap items-start gap-4">
          <div className="w-40">
            <Numero
              rotulo="Altura da faixa"
              sufixo="mm"
              vezes={10}
              passo={5}
              minimo={ALTURA_MINIMA_DA_FAIXA}
              maximo={ALTURA_MAXIMA[qual]}
              valor={altura}
              aoMudar={nova => mudarFaixa(() => ({ altura: nova }), 'altura')}
            />
          </div>
          <Cor
            rotulo="Fundo da faixa"
            corDaMarca={corDaMarca}
            semCor
            valor={faixa.fundo}
            aoMudar={fundo => mudarFaixa(() => ({ fundo }), 'fundo')}
          />
        </div>
      </div>
      <aside aria-label="Elemento selecionado" className="flex min-w-0 flex-col gap-4">
        {unico ? (
          <PainelDoElemento
            key={unico.id}
            elemento={unico}
            alturaDaFaixa={altura}
            corDaMarca={corDaMarca}
            sobra={sobras.includes(unico.id)}
            mudar={campos => mudarElemento(unico.id, campos)}
            aoTrocarImagem={() => unico.tipo === 'imagem' && escolherImagem(unico)}
          />
        ) : (
          <p className="text-sm text-slate-600">
            {selecao.length
              ? `${selecao.length} elementos selecionados — use a barra para alinhar, espaçar, agrupar ou travar.`
              : 'Clique num elemento do papel para editar. Arraste numa área vazia para selecionar vários.'}
          </p>
        )}
        <Camadas
          elementos={elementos}
          selecao={selecao}
          aoSelecionar={setSelecao}
          aoTravar={elemento => mudarElemento(elemento.id, { travado: !elemento.travado })}
        />
      </aside>
      <SeletorDeArquivo
        ref={seletor}
        accept="image/png,image/jpeg,image/webp"
        aria-label="Imagem do papel"
        aoEscolher={([arquivo]) => void imagens.enviar(arquivo, aTrocar.current)}
      />
    </div>
  )
}
