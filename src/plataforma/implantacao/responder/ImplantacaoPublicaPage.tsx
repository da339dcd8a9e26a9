/*
 * Shows the questionnaire that a link opens, choosing the screen by how far the visit has got. The
 * token in the address picks the link, and `useFormularioDoLink` supplies a form, a failure or
 * neither yet. Once there is a form, the page shows a dead link's error, the identification step
 * or the areas, checked in that order. The form lives outside React, so components subscribe to it
 * and render again when its state is replaced.
 */
import { useEffect, useMemo, useSyncExternalStore } from 'react'
import { useParams } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { corDoPonto, type Tom } from '@/data/ui/avisos/Selo'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { guardarEstaPagina } from '@/shell/sessao/guardarTelas'
import type { EstadoDaArea } from '../colecoes'
import { areasDaImplantacao } from '../tipos'
import { AreaDoFormulario } from './AreaDoFormulario'
import { andamentoDoFormulario } from './andamento'
import { ConfirmacaoDoEmail } from './ConfirmacaoDoEmail'
import type { AreaNaPagina, Respondente } from './contrato'
import type { FormularioAberto } from './FormularioAberto'
import { InicioDaImplantacao } from './InicioDaImplantacao'
import { MolduraDaImplantacao } from './MolduraDaImplantacao'
import { useFormularioDoLink } from './useFormularioDoLink'

/**
 * `Record` makes a state added to `EstadoDaArea` a type error until it has a tone and a reading
 * here.
 */
const COR_DA_AREA: Record<EstadoDaArea, { tom: Tom; leitura: string }> = {
  vermelho: { tom: 'grave', leitura: 'por começar' },
  amarelo: { tom: 'atencao', leitura: 'começada' },
  verde: { tom: 'ok', leitura: 'terminada' },
  azul: { tom: 'aCaminho', leitura: 'conferida' },
}

/**
 * Dot and count are hidden from screen readers, which get the state in words. With 3 answered of 5
 * required in an "amarelo" area, the eye sees 3/5 and the reader hears "começada".
 */
const rotuloDaArea = ({ id, progresso: { estado, respondidas, obrigatorias } }: AreaNaPagina) => (
  <>
    <span aria-hidden className={`size-2 shrink-0 rounded-full ${corDoPonto[COR_DA_AREA[estado].tom]}`} />
    {areasDaImplantacao.find(area => area.id === id)?.rotulo}
    <span aria-hidden className="text-xs text-slate-600 tabular-nums">
      {respondidas}/{obrigatorias}
    </span>
    <span className="sr-only">, {COR_DA_AREA[estado].leitura}</span>
  </>
)

/** O formulário que as pessoas do cliente respondem pelo link, sem conta no sistema. */
export function ImplantacaoPublicaPage() {
  const { token = '' } = useParams()
  // Responde-se ao longo de dias, também onde não há sinal.
  useEffect(() => void guardarEstaPagina(), [])
  // The key remounts the page when the token changes, so component state from one link is not
  // carried into another.
  return <PaginaDoLink key={token} token={token} />
}

function PaginaDoLink({ token }: { token: string }) {
  const link = useFormularioDoLink(token)
  const { formulario, falha, empresa } = link
  useEffect(() => {
    document.title = empresa ? `Implantação · ${empresa}` : 'Implantação'
  }, [empresa])

  // Checked before `falha`: once a form exists, a failure does not replace it here.
  if (formulario) return <PaginaAberta link={link} formulario={formulario} />
  return (
    <MolduraDaImplantacao>
      {falha ? (
        <Aviso gravidade={falha.definitiva ? 'impede' : 'atencao'} papel="alert">
          {falha.texto}
        </Aviso>
      ) : (
        <Esqueleto linhas={6} altura="h-12" />
      )}
    </MolduraDaImplantacao>
  )
}

interface PropsDaPaginaAberta {
  link: ReturnType<typeof useFormularioDoLink>
  formulario: FormularioAberto
}

function PaginaAberta({ link, formulario }: PropsDaPaginaAberta) {
  const { quem, empresa, identificar } = link
  // Both are arrow fields, so they keep their `this` when passed loose. `ler` returns the same
  // object between changes; a new one per call would make this hook render without end.
  const estado = useSyncExternalStore(formulario.ouvir, formulario.ler)
  const { setores, erro } = estado

  useEffect(() => {
    const avisarDoQueSePerde = (evento: BeforeUnloadEvent) => {
      // `preventDefault` makes the browser ask before leaving. Changes already stored on the
      // device can be resumed on a later visit, so they do not trigger the question.
      if (formulario.temSoNaPagina()) evento.preventDefault()
    }
    addEventListener('beforeunload', avisarDoQueSePerde)
    return () => removeEventListener('beforeunload', avisarDoQueSePerde)
  }, [formulario])

  // Comes before the check on `quem`, so nobody is asked to identify themselves on a link that no
  // longer works.
  if (erro)
    return (
      <MolduraDaImplantacao empresa={empresa}>
        <Aviso gravidade="impede" papel="alert">
          {erro}
        </Aviso>
      </MolduraDaImplantacao>
    )
  if (!quem)
    return (
      <MolduraDaImplantacao empresa={empresa}>
        <InicioDaImplantacao empresa={empresa} setores={setores.map(({ id }) => id)} aoComecar={identificar} />
      </MolduraDaImplantacao>
    )
  return (
    <MolduraDaImplantacao
      empresa={empresa}
      andamento={andamentoDoFormulario(estado)}
      quem={quem}
      aoTrocarDePessoa={() => identificar(null)}
    >
      <AreasDoLink link={link} formulario={formulario} quem={quem} />
    </MolduraDaImplantacao>
  )
}

function AreasDoLink({ link, formulario, quem }: PropsDaPaginaAberta & { quem: Respondente }) {
  const { setores, empresas, listas, perguntas } = useSyncExternalStore(formulario.ouvir, formulario.ler)
  // Typing replaces the state object but keeps the references to `empresas` and `listas`, so
  // `escolhas` stays the same object while answers change.
  const escolhas = useMemo(() => ({ empresas, listas }), [empresas, listas])
  const opcoes = setores.map(area => ({ valor: area.id, rotulo: rotuloDaArea(area) }))
  const [escolhida, setEscolhida] = useVistaDaTela('area', opcoes)
  // The choice may match no loaded area, hence the null below. The keys further down discard local
  // state when the person or the area changes.
  const area = setores.find(({ id }) => id === escolhida)
  if (!area) return null
  return (
    <>
      {setores.length > 1 && <Segmentos rotulo="Áreas" valor={escolhida} opcoes={opcoes} aoMudar={setEscolhida} />}
      {area.precisaCodigo ? (
        <ConfirmacaoDoEmail
          key={quem.email}
          email={quem.email}
          jaPedido={link.codigoPedido(quem)}
          pedir={() => link.pedirCodigo(quem)}
          confirmar={codigo => link.confirmarCodigo(quem, codigo)}
        />
      ) : (
        <AreaDoFormulario key={area.id} formulario={formulario} area={area} perguntas={perguntas} escolhas={escolhas} />
      )}
    </>
  )
}
