/*
 * Lets the person choose an icon from a floating panel, by search or by group. The outer component
 * holds the button and the open state, and the list inside holds the search text and the group. A
 * click in the list goes up to escolher, which remembers the icon, tells the parent and closes the
 * panel. An empty id travels the same path and means that the icon was taken away.
 */
import { Plus, Star } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { temDedo } from '@/data/aparelho/temDedo'
import { juntarClasses } from '@/data/texto/basico'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { gruposDeIcones, type IconeDoEstudio, svgDoIcone } from '../../apresentacao/icones'
import { iconesRecentes, lembrarIcone, nomeDoIcone, procurarIcones } from './icones'
import { PainelFlutuante } from './PainelFlutuante'

/**
 * Stands for no group filter and is compared with the group names, so no group may carry this same
 * name.
 */
const TODOS = 'Todos'

const DesenhoDoIcone = ({ id }: { id: string }) => (
  <span
    aria-hidden
    className="inline-block size-5 shrink-0 [&_svg]:size-full"
    // biome-ignore lint/security/noDangerouslySetInnerHtml: o desenho é do próprio sistema.
    dangerouslySetInnerHTML={{ __html: svgDoIcone(id) }}
  />
)

interface Props {
  valor?: string | null
  /** Vazio tira o ícone. */
  aoMudar: (id: string) => void
  /**
   * With a label the button shows a star and the text, whatever valor is; without one it shows the
   * chosen icon, or a plus sign when there is none.
   */
  rotulo?: string
}

export function EscolhaDeIcone({ valor, aoMudar, rotulo }: Props) {
  const botao = useRef<HTMLButtonElement>(null)
  const [aberto, setAberto] = useState(false)
  const fechar = () => setAberto(false)
  // Removing the icon calls this with an empty id, which is kept out of the recent ones but still
  // reaches the parent.
  function escolher(id: string) {
    if (id) lembrarIcone(id)
    aoMudar(id)
    fechar()
  }
  const desenho = valor ? <DesenhoDoIcone id={valor} /> : <Plus aria-hidden size={16} />
  return (
    <>
      <Botao
        ref={botao}
        variante="secundario"
        title="Escolher ícone"
        aria-label={rotulo ? undefined : 'Escolher ícone'}
        aria-expanded={aberto}
        className={rotulo ? undefined : 'px-2'}
        icone={rotulo ? <Star aria-hidden size={16} /> : desenho}
        onClick={() => setAberto(!aberto)}
      >
        {rotulo}
      </Botao>
      <PainelFlutuante ancora={botao} aberto={aberto} aoFechar={fechar} titulo="Escolher ícone" largura={360}>
        <ListaDeIcones valor={valor} aoEscolher={escolher} />
      </PainelFlutuante>
    </>
  )
}

/**
 * Gets the current icon only to mark it and to offer the removal button, which is missing while
 * nothing is chosen.
 */
function ListaDeIcones({ valor, aoEscolher }: { valor?: string | null; aoEscolher: (id: string) => void }) {
  const campo = useRef<HTMLInputElement>(null)
  const [busca, setBusca] = useState('')
  const [grupo, setGrupo] = useState(TODOS)
  // The function is passed without being called, so React runs it once on mounting and the recent
  // icons do not change places while the list is in use.
  const [recentes] = useState(iconesRecentes)
  // No celular o teclado cobriria os ícones.
  useLayoutEffect(() => {
    // Runs before the browser paints, so the field already has the focus when the panel appears.
    // preventScroll keeps the page from jumping to it.
    if (!temDedo()) campo.current?.focus({ preventScroll: true })
  }, [])

  // Spaces alone do not count as a search: '  ' is trimmed to nothing, and the groups stay in
  // view.
  const buscando = busca.trim() !== ''
  // A search looks through all groups and ignores the selected one, whose buttons are hidden
  // meanwhile. The group is not reset, so clearing the field brings its filter back.
  const icones = procurarIcones(busca).filter(icone => buscando || grupo === TODOS || icone.grupo === grupo)
  // Needs no more than the id of each icon, so one grid serves both the full list and the recent
  // ones, which are bare ids wrapped in objects. An icon can be in both, each grid having its own
  // keys.
  const grade = (lista: readonly Pick<IconeDoEstudio, 'id'>[]) => (
    <div className="grid grid-cols-8 gap-1">
      {lista.map(({ id }) => (
        <button
          key={id}
          type="button"
          title={nomeDoIcone(id)}
          aria-label={nomeDoIcone(id)}
          aria-pressed={id === valor}
          onClick={() => aoEscolher(id)}
          className={juntarClasses(
            'grid aspect-square place-items-center rounded-md text-slate-700 hover:bg-slate-100',
            id === valor && 'bg-marca-50 text-marca-700',
          )}
        >
          <DesenhoDoIcone id={id} />
        </button>
      ))}
    </div>
  )
  return (
    <div className="flex flex-col gap-3">
      <CampoTexto
        ref={campo}
        type="search"
        aria-label="Procurar ícone"
        placeholder="Procurar em português (ex.: escudo, relógio, câmera)"
        value={busca}
        aoMudar={setBusca}
      />
      {!buscando && (
        <div className="flex flex-wrap gap-1">
          {[TODOS, ...gruposDeIcones].map(nome => (
            <button
              key={nome}
              type="button"
              aria-pressed={nome === grupo}
              onClick={() => setGrupo(nome)}
              className={juntarClasses(
                'alvo-baixo rounded-full px-2.5 text-xs font-medium',
                nome === grupo ? 'bg-marca-600 text-white' : 'bg-slate-100 text-slate-700 hover:bg-slate-200',
              )}
            >
              {nome}
            </button>
          ))}
        </div>
      )}
      {!buscando && grupo === TODOS && recentes.length > 0 && (
        <div>
          <h5 className="mb-1 text-xs font-medium text-slate-600">Usados por último</h5>
          {grade(recentes.map(id => ({ id })))}
        </div>
      )}
      {icones.length ? (
        grade(icones)
      ) : (
        <p className="text-sm text-slate-600">{`Nenhum ícone com “${busca}”. Tente outra palavra.`}</p>
      )}
      {valor && (
        <Botao variante="fantasma" className="self-start" onClick={() => aoEscolher('')}>
          Sem ícone
        </Botao>
      )}
    </div>
  )
}
