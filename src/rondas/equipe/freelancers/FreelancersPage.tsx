/*
 * Lists the people who cover posts by daily work: freelancers, plus active employees who have a
 * daily assignment in force. Records and assignments are read together, grouped by person and
 * merged into one read state for the list, while posts, companies and registered faces are read
 * alongside to fill columns and windows. The row buttons and the "new" button only set `aberta`,
 * which says which window is open and for whom. The page looks that person up again on each render
 * and hands the record to the window, and the saving is done from there.
 */
import { onde } from '@nuvem/cliente/banco'
import { CalendarPlus, Pencil, Trash2, UserPlus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useFichasDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { podeTirarFichas } from '@/cadastro/saida/direitos'
import { ExcluirFichaModal } from '@/cadastro/saida/ExcluirFichaModal'
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useListaFiltrada } from '@/data/ui/listas/useListaFiltrada'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import type { Lotacao } from '@/escalas/tipos'
import { usePostosVisiveis } from '@/escalas/usePostosVisiveis'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { ehDiaria, horarioDaEscala } from './freelancer'
import { JanelaDeEscalar } from './JanelaDeEscalar'
import { JanelaDoFreelancer } from './JanelaDoFreelancer'

/**
 * One value holds the window and the person, so two windows can't be open at once. 'ficha' may
 * open with no matching person, which means a new registration; 'escala' and 'excluir' are drawn
 * only when the id finds someone in the list.
 */
type Aberta = { janela: 'ficha' | 'escala' | 'excluir'; id: string } | null
/**
 * Shared by everyone who has no assignments, so they get the same array on each render instead of
 * a fresh `[]`.
 */
const NENHUMA: readonly Lotacao[] = []

/** Quem trabalha por diária, e os empregados que também cobrem postos assim. */
function useFreelancers() {
  const fichas = useFichasDaEquipe()
  // The rows leave as `escalas`; whatever else the read returns stays in `lidas`, to be merged
  // below with the state of the records read.
  const { data: escalas, ...lidas } = useCollection('escalas')
  // Grouped once per change of `escalas`, so the filter, the columns and the windows look a person
  // up by id instead of scanning everybody's assignments. Nothing is dropped here: employee
  // assignments and ended ones stay in the groups, and whoever uses them must filter.
  const lotacoesDe = useMemo(() => agruparPor(escalas, ({ funcionarioId }) => funcionarioId), [escalas])
  // A freelancer is listed even after leaving or with no assignment at all. An employee must be
  // active and have one single assignment that is both in force and daily; one of each kind
  // doesn't count. In the sort, active people come first: for an inactive `a` and an active `b`, 1
  // - 0 = 1 puts `a` after. Equal status gives 0 and falls through to the name.
  const pessoas = useMemo(
    () =>
      fichas.data
        .filter(
          pessoa =>
            ehFreelancer(pessoa) ||
            (estaAtiva(pessoa) && lotacoesDe.get(pessoa.id)?.some(l => lotacaoEmVigor(l) && ehDiaria(l))),
        )
        .toSorted((a, b) => Number(estaAtiva(b)) - Number(estaAtiva(a)) || compararTexto(a.nome, b.nome)),
    [fichas.data, lotacoesDe],
  )
  // The unfiltered `fichas` go out next to `pessoas` because the windows need people the list
  // leaves out, such as a former employee whose CPF is typed again.
  return {
    fichas: fichas.data,
    ehOQuadro: fichas.ehOQuadro,
    pessoas,
    escalas,
    lotacoesDe,
    leitura: juntarLeituras(fichas, lidas),
  }
}

export function FreelancersPage() {
  const { ator } = useAuth()
  const notify = useToast()
  const { pessoas, fichas, ehOQuadro, escalas, lotacoesDe, leitura } = useFreelancers()
  const { data: postos } = usePostosVisiveis()
  const { data: empresas } = useCollection('empresas')
  // Only active faces are read, so somebody whose faces are all inactive appears in the "Assina
  // com" column as signing with "rubrica".
  const { data: rostos } = useCollection('rostos_cadastrados', onde('ativo', '==', true))
  const [aberta, setAberta] = useState<Aberta>(null)

  const comRosto = useMemo(() => new Set(rostos.map(({ funcionarioId }) => funcionarioId)), [rostos])
  const postoPorId = useMemo(() => mapaPorId(postos), [postos])
  // An employee's regular assignments are left out, so the column, the search and the button label
  // speak of daily work alone.
  const diariasDe = ({ id }: Funcionario) => (lotacoesDe.get(id) ?? NENHUMA).filter(ehDiaria)
  // The name comes from the visible posts first, then from the copy stored in the assignment,
  // which still names a post this user can't see. Blank hours are dropped before joining: "Sede"
  // with 08:00 and 18:00 gives "Sede 08:00–18:00", and without hours just "Sede".
  const lugarDe = (lotacao: Lotacao) =>
    [postoPorId.get(lotacao.postoId)?.nome ?? lotacao.postoNome ?? 'posto', horarioDaEscala(lotacao)]
      .filter(Boolean)
      .join(' ')
  const lista = useListaFiltrada(pessoas, {
    nomeDoItem: ['freelancer', 'freelancers'],
    busca: 'Buscar nome, CPF ou posto…',
    nomeDe: ({ nome }) => nome,
    // Uses the same place text as the "Onde cobre" column, so what is read there can also be
    // searched.
    extraDe: pessoa => [pessoa.cpf, pessoa.tel, ...diariasDe(pessoa).map(lugarDe)].join(' '),
  })
  // A ficha tem documentos: quem só vê o quadro escala, e o RH cadastra.
  const podeCadastrar = !ehOQuadro && !!ator && atorPode(ator, 'inserir')
  const podeEditar = !ehOQuadro && !!ator && atorPode(ator, 'editar')
  // Both rights are needed because scheduling may create an assignment or rewrite the one the
  // person already has at that post. Unlike registering and editing, it doesn't depend on
  // `ehOQuadro`.
  const podeEscalar = !!ator && atorPode(ator, 'inserir') && atorPode(ator, 'editar')
  const fechar = () => setAberta(null)
  // Taken from the current list, not kept in state, so the window gets the latest record. If the
  // person drops out of the list, as an employee does when the last daily assignment goes, this
  // turns null and the scheduling window disappears with it.
  const pessoa = pessoas.find(({ id }) => id === aberta?.id) ?? null

  // Employees are never edited or removed from here; they get a link to their record instead.
  // Scheduling is offered only to active people, so a freelancer who left must first be saved
  // again in the edit window, which sets the status back to active.
  const acoesDe = (freelancer: Funcionario) => {
    const { id, nome } = freelancer
    const porDiaria = ehFreelancer(freelancer)
    // Os papéis e o acerto do emprego que acabou só estão na ficha, que a lista dos colaboradores já não mostra.
    const jaFoiEmpregado = !!freelancer.contratosAnteriores?.length
    // Both labels open the same window; the wording only tells whether the person already has a
    // daily assignment.
    const escala = diariasDe(freelancer).length ? 'Escala' : 'Escalar'
    return (
      <div className="flex items-center justify-end gap-1">
        {(!porDiaria || jaFoiEmpregado) && !ehOQuadro && (
          <LinkDeRota to={`/app/funcionarios?ficha=${encodeURIComponent(id)}`}>
            <span className="px-2 text-sm">Abrir a ficha</span>
          </LinkDeRota>
        )}
        {podeEscalar && estaAtiva(freelancer) && (
          <Botao
            variante="escritorio"
            icone={<CalendarPlus aria-hidden size={14} />}
            aria-label={`${escala} de ${nome}`}
            onClick={() => setAberta({ janela: 'escala', id })}
          >
            {escala}
          </Botao>
        )}
        {porDiaria && podeEditar && (
          <BotaoIcone title={`Editar ${nome}`} onClick={() => setAberta({ janela: 'ficha', id })}>
            <Pencil aria-hidden size={16} />
          </BotaoIcone>
        )}
        {porDiaria && !ehOQuadro && podeTirarFichas(ator) && (
          <BotaoIcone title={`Remover ${nome}`} onClick={() => setAberta({ janela: 'excluir', id })}>
            <Trash2 aria-hidden size={16} />
          </BotaoIcone>
        )}
      </div>
    )
  }

  const colunas: Coluna<Funcionario>[] = [
    {
      key: 'nome',
      header: 'Nome',
      sortable: true,
      accessor: ({ nome }) => nome,
      render: freelancer => (
        <ComApoio apoio={[freelancer.dataNasc && `nasc. ${diaBr(freelancer.dataNasc)}`]}>
          <span className="mr-1.5 font-medium">{freelancer.nome}</span>
          {ehFreelancer(freelancer) ? <Selo tom="info">freelancer</Selo> : <Selo>empregado</Selo>}{' '}
          {!estaAtiva(freelancer) && <Selo tom="atencao">saiu</Selo>}
        </ComApoio>
      ),
    },
    {
      key: 'documento',
      header: 'CPF e telefone',
      // The phone is supporting text only when there is a CPF. Without one it takes the main
      // place, and the `cpf &&` keeps it from showing twice; with neither, a dash is shown.
      render: ({ cpf, tel }) => <ComApoio apoio={[cpf && tel]}>{cpf || tel || '—'}</ComApoio>,
    },
    {
      key: 'postos',
      header: 'Onde cobre',
      cede: { peso: 1, minimoPx: 140 },
      accessor: freelancer => diariasDe(freelancer).map(lugarDe).join(' · ') || '—',
    },
    {
      key: 'assina',
      header: 'Assina com',
      render: ({ id }) =>
        comRosto.has(id) ? (
          <Selo tom="ok" semPonto discreto>
            ✓ rosto
          </Selo>
        ) : (
          <Selo semPonto discreto title="Assina na tela ao começar uma ronda">
            rubrica
          </Selo>
        ),
    },
    { key: 'acoes', header: <span className="sr-only">Ações</span>, align: 'right', render: acoesDe },
  ]

  return (
    <TelaDeLista
      novo={podeCadastrar && { texto: 'Novo freelancer', aoClicar: () => setAberta({ janela: 'ficha', id: '' }) }}
      leitura={leitura}
      oQue="os freelancers"
      vazio={{
        icone: <UserPlus />,
        titulo: 'Nenhum freelancer ainda.',
        dica: 'Quem cobre rondas por diária se cadastra aqui e aparece na ronda do posto escalado.',
      }}
      lista={lista}
      semAchados="Nenhum freelancer com esta busca."
      columns={colunas}
      getRowId={({ id }) => id}
      classeDaLinha={freelancer => !estaAtiva(freelancer) && 'apagado'}
    >
      {aberta?.janela === 'ficha' && (
        <JanelaDoFreelancer pessoa={pessoa} listados={pessoas} fichas={fichas} empresas={empresas} aoFechar={fechar} />
      )}
      {aberta?.janela === 'escala' && pessoa && (
        <JanelaDeEscalar
          pessoa={pessoa}
          lotacoes={lotacoesDe.get(pessoa.id) ?? NENHUMA}
          escalas={escalas}
          postos={postos}
          podeTirar={!!ator && atorPode(ator, 'excluir')}
          aoFechar={fechar}
        />
      )}
      {aberta?.janela === 'excluir' && pessoa && (
        <ExcluirFichaModal
          ficha={pessoa}
          fichas={fichas}
          aoFechar={fechar}
          aoTerminar={({ texto, tipo }) => {
            fechar()
            // Raised through the page's toast, since the modal is no longer drawn once `aberta` is
            // null.
            notify(texto, tipo)
          }}
        />
      )}
    </TelaDeLista>
  )
}
