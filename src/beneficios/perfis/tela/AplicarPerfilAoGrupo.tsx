/*
 * Shows a window that gives one benefit profile to many employees at once. Candidates pass through
 * the filters to become the visible list, while the marks are kept apart by id, so they outlive a
 * change of filter. The marked people feed a summary of what changes, and that same summary feeds
 * the confirmation question. Saving reports its progress into state, which locks the form, and
 * then leaves a result sentence in the window and in a toast.
 */
import { useMemo, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { PerfilBeneficio } from '../../tipos'
import { gravarPerfilNasFichas } from '../darPerfil'
import {
  type CandidatoAoPerfil,
  emPessoas,
  FILTROS_DO_GRUPO,
  type FiltrosDoGrupo,
  filtrarGrupo,
  PERFIL_APAGADO,
  PERFIL_DE_HOJE,
  type ResumoDoGrupo,
  resultadoDoGrupo,
  resumoDoGrupo,
  textoDaConfirmacao,
} from '../grupo'
import { nomeDoPerfil } from '../perfis'
import { useCandidatosAoPerfil } from '../useQuadroDosPerfis'

type Opcoes = readonly { id: string; nome: string }[]

interface PropsDosFiltros {
  filtros: FiltrosDoGrupo
  mudar: (parte: Partial<FiltrosDoGrupo>) => void
  /**
   * The whole result of the hook, because the options for posto and cliente come from the same
   * source as the candidates.
   */
  quadro: ReturnType<typeof useCandidatosAoPerfil>
}

function Filtros({ filtros, mudar, quadro: { candidatos, postos, clientes } }: PropsDosFiltros) {
  const empresas = useCollection('empresas').data
  // Options come from the candidates themselves: people sharing a funcao id collapse into one
  // option, and those without a funcao add none.
  const funcoes = useMemo(
    () => [
      ...mapaPorId(candidatos.flatMap(({ funcao, cargo }) => (funcao ? { id: funcao, nome: cargo } : []))).values(),
    ],
    [candidatos],
  )
  // The rotulo doubles as the accessible name, and todas is the text of the empty choice, which
  // stands for no filter on that field. Sorting works on a copy, so the arrays received from the
  // hooks keep their order.
  const escolha = (campo: keyof FiltrosDoGrupo, rotulo: string, todas: string, opcoes: Opcoes) => (
    <Selecao
      aria-label={rotulo}
      value={filtros[campo]}
      aoEscolher={valor => mudar({ [campo]: valor })}
      vazio={todas}
      opcoes={opcoes.toSorted((a, b) => compararTexto(a.nome, b.nome))}
    />
  )
  return (
    <>
      <div className="grid grid-cols-2 gap-2 md:grid-cols-4">
        {escolha('funcao', 'Função', 'Função: todas', funcoes)}
        {escolha('postoId', 'Posto', 'Posto: todos', postos)}
        {escolha('clienteId', 'Cliente', 'Cliente: todos', clientes)}
        {escolha('empresaId', 'Empresa', 'Empresa: todas', empresas)}
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <Segmentos
          rotulo="Perfil de hoje"
          valor={filtros.perfilHoje}
          opcoes={PERFIL_DE_HOJE}
          aoMudar={perfilHoje => mudar({ perfilHoje })}
        />
        <CaixaDeBusca
          className="flex-1 basis-48"
          placeholder="Buscar nome ou função"
          valor={filtros.busca}
          aoMudar={busca => mudar({ busca })}
        />
      </div>
    </>
  )
}

function OQueMuda({ resumo }: { resumo: ResumoDoGrupo }) {
  // The monthly difference carries a sign, but the text shows its absolute value plus a word:
  // -1500 is shown as 1500 cents "a menos", and zero reads "a mais".
  const { semPerfil, trocas, jaTem, diferencaMesCentavos: diferenca, valorNovoPorPessoaCentavos } = resumo
  // Counts of zero leave a falsy entry here, which the filter below drops; when nothing is left,
  // the hint to mark someone appears instead.
  const quem = [
    semPerfil && `${semPerfil} sem perfil`,
    ...trocas.map(({ quantos, nome }) => `${quantos} de ${nome}`),
    jaTem && `${jaTem} já com este perfil`,
  ]
  return (
    <div role="status" className="rounded-lg bg-slate-50 px-3 py-2 text-sm text-slate-700 tabular-nums">
      <p>{quem.filter(Boolean).join(' · ') || 'Marque quem recebe o perfil.'}</p>
      <p className="font-medium text-slate-900">
        VR e VA: {formatarCentavos(valorNovoPorPessoaCentavos)} por pessoa; {formatarCentavos(Math.abs(diferenca))} a{' '}
        {diferenca < 0 ? 'menos' : 'mais'} por mês.
      </p>
      <p className="text-xs text-slate-600">
        Estimativa pelos dias do perfil; a escala de cada pessoa e a convenção mudam o número de verdade.
      </p>
    </div>
  )
}

interface Props {
  perfil: PerfilBeneficio
  /** Quando é um posto que pede o perfil. */
  origem?: { origem: 'posto'; postoId: string }
  /**
   * Read only when the window mounts. Later changes to this prop do not move the filters.
   */
  filtrosIniciais?: Partial<FiltrosDoGrupo>
  aoGravar?: () => void
  aoFechar: () => void
}

export function AplicarPerfilAoGrupo({ perfil, origem, filtrosIniciais, aoGravar, aoFechar }: Props) {
  const notify = useToast()
  const { config } = useParametrosDP()
  const { perfis } = config
  const quadro = useCandidatosAoPerfil()
  const marcados = useMarcados()
  const [filtros, setFiltros] = useState({ ...FILTROS_DO_GRUPO, ...filtrosIniciais })
  // Null means no save is running. Any other value disables the fieldset and puts the main button
  // in its saving state.
  const [progresso, setProgresso] = useState<{ feitas: number; de: number } | null>(null)
  const [resultado, setResultado] = useState<{ frase: string; falhou: boolean } | null>(null)
  const nome = nomeDoPerfil(perfil)
  // Built from the configured profiles, so an id found on a ficha but absent here belongs to a
  // profile that no longer exists.
  const porId = mapaPorId(perfis)
  const visiveis = filtrarGrupo(quadro.candidatos, filtros, perfil.id, new Set(porId.keys()))
  // Taken from the full candidate list and not from the visible one: someone marked and then
  // hidden by a filter still counts in the summary and still receives the profile.
  const escolhidos = quadro.candidatos.filter(({ id }) => marcados.ids.has(id))
  const resumo = resumoDoGrupo({ perfis, perfilAlvoId: perfil.id, pessoas: escolhidos })

  // Tells apart an id that resolves to a profile, an id that no longer resolves, and no id at all.
  function perfilDeHoje({ perfilBeneficioId: id }: CandidatoAoPerfil): string {
    const atual = porId.get(id)
    if (atual) return nomeDoPerfil(atual)
    return id ? PERFIL_APAGADO : 'sem perfil'
  }

  function marcarVisiveis(marcar: boolean) {
    const daLista = new Set(visiveis.map(({ id }) => id))
    // Touches only the people in view. With a and b marked and b and c visible, marking passes a,
    // b, b, c, and unmarking leaves just a, which is hidden.
    marcados.definir(marcar ? [...marcados.ids, ...daLista] : [...marcados.ids].filter(id => !daLista.has(id)))
  }

  async function aplicar() {
    // People who already have this profile are left out, so they are not written again and do not
    // count in the progress total.
    const fichas = escolhidos.flatMap(({ ficha, perfilBeneficioId }) => (perfilBeneficioId === perfil.id ? [] : ficha))
    const pergunta = {
      titulo: 'Trocar de perfil',
      mensagem: textoDaConfirmacao(resumo, nome),
      confirmar: 'Confirmar a troca',
    }
    // The question appears only when the summary says someone would change profile; declining it
    // returns before any state changes, so the marks stay.
    if (resumo.trocam && !(await pedirConfirmacao(pergunta))) return
    const aoAvancar = (feitas: number) => setProgresso({ feitas, de: fichas.length })
    // Shows zero progress before the first write, which locks the form from the start of the save.
    aoAvancar(0)
    const { gravadas, falhas } = await gravarPerfilNasFichas(
      { perfil, fichas },
      {
        ...origem,
        config,
        aoAvancar,
        oQueSeFazia: 'gravar o perfil',
      },
    )
    const frase = resultadoDoGrupo(nome, fichas.length, falhas)
    setProgresso(null)
    setResultado({ frase, falhou: falhas.length > 0 })
    notify(frase, falhas.length ? 'error' : undefined)
    // Only ids reported as saved lose their mark. Those that failed stay marked, so pressing the
    // button again retries them.
    marcados.definir([...marcados.ids].filter(id => !gravadas.has(id)))
    // A partial success also notifies the parent, since some fichas did change.
    if (gravadas.size) aoGravar?.()
  }

  return (
    <Janela
      open
      size="lg"
      aoFechar={aoFechar}
      title="Dar o perfil a um grupo"
      subtitulo={nome}
      sair="Fechar"
      principal={{
        rotulo: `Dar o perfil a ${emPessoas(resumo.total)}`,
        fazendo: progresso && `Gravando ${progresso.feitas} de ${progresso.de}…`,
        gravando: !!progresso,
        disabled: !resumo.total,
        aoClicar: aplicar,
      }}
    >
      <fieldset data-sem-aviso disabled={!!progresso} className="flex min-w-0 flex-col gap-3">
        {resultado && <Aviso gravidade={resultado.falhou ? 'impede' : 'certo'}>{resultado.frase}</Aviso>}
        <Filtros filtros={filtros} quadro={quadro} mudar={parte => setFiltros({ ...filtros, ...parte })} />
        <div className="h-64 overflow-y-auto rounded-lg border border-slate-200 px-3 py-1">
          {quadro.erro ? (
            <ErroComTentar mensagem={quadro.erro} />
          ) : quadro.carregando ? (
            <Esqueleto linhas={4} altura="h-12" />
          ) : !visiveis.length ? (
            <NotaDoFormulario className="py-2">
              Ninguém com esses filtros. Tente “Com outro perfil” ou “Todos”.
            </NotaDoFormulario>
          ) : (
            <>
              <LinhaDeMarcar checked={visiveis.every(({ id }) => marcados.ids.has(id))} aoMudar={marcarVisiveis}>
                <span className="font-medium">Marcar a lista ({visiveis.length})</span>
              </LinhaDeMarcar>
              <ListaLonga itens={visiveis} idDe={({ id }) => id}>
                {pessoa => (
                  <LinhaDeMarcar
                    {...marcados.marca(pessoa.id)}
                    detalhe={`${pessoa.cargo || 'sem função'} · ${perfilDeHoje(pessoa)}`}
                  >
                    {pessoa.nome}
                  </LinhaDeMarcar>
                )}
              </ListaLonga>
            </>
          )}
        </div>
        <OQueMuda resumo={resumo} />
      </fieldset>
    </Janela>
  )
}
