/*
 * Lets the user pick a post, a working pattern and several people, previews who works on which
 * day, and creates all the schedules in one go. State holds only the choices; the members, their
 * patterns and the coverage are derived again on each render from those choices and the records.
 * Saving first freezes the records, then sends the members as last shown, and the outcome replaces
 * the form with a list of who entered and who stayed out. A touch on a day pins that person's
 * pattern, while the others keep being shared out automatically.
 */
import { X } from 'lucide-react'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useHoje } from '@/data/calendario/useHoje'
import { emLista, juntarClasses, pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { diasSeguidos } from '../agenda/quadro'
import { EscalarPorEmergencia } from '../conferir/CaixaDoVeredicto'
import { tipoDeDistribuicao } from '../jornada/escala'
import { avisoDosRepousos, repousosDaEscala } from '../jornada/escalaLei'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { alternarFolga, descricaoDoPadrao } from '../jornada/textosDaEscala'
import type { Jornada, Posto } from '../tipos'
import { AvisoDoMesFechado } from './ConferenciaDaLotacao'
import type { Cadastros } from './cadastros'
import { CampoDoPosto, CamposDaJornada } from './campos'
import { faltaNoHorario } from './conferirLotacao'
import { trabalhaPeloPadrao } from './diasAjustados'
import { coberturaNosDias, distribuirPadroes, MAXIMO_DA_EQUIPE, type PadraoDaPessoa } from './distribuir'
import { CABECA_DA_LINHA, CELULA, corDoDia, GradeDeDias } from './GradeDeDias'
import {
  type EquipeCriada,
  erroNoPostoDesde,
  folgasDeTodos,
  jaTinhaEscala,
  jornadaDoPosto,
  lotarEquipe,
  type MembroDaEquipe,
  membroDaEquipe,
  turnosDoPosto,
} from './novaLotacao'
import { OQueFaltaNaEquipe } from './OQueFaltaNaEquipe'
import { SeletorDeQuemLotar } from './SeletorDeQuemLotar'
import { useDireitosNasEscalas, useLiberar } from './useCadastros'
import { useMesFechadoDesde } from './useMesFechadoDesde'

const DIAS_NA_GRADE = 14
const TITULO = 'Montar a equipe de um posto'

interface PropsDaLinha {
  membro: MembroDaEquipe
  dias: readonly Dia[]
  aoTocar: (dia: Dia) => void
  aoTirar: () => void
}

/**
 * A blocked person stays in the grid with the reason in place of the pattern description, and the
 * cells fade. The description is read from the first day, so dias must not be empty.
 */
const LinhaDoMembro = ({ membro: { nova, nome, bloqueio }, dias, aoTocar, aoTirar }: PropsDaLinha) => (
  <tr>
    <th scope="row" className={CABECA_DA_LINHA}>
      <span className="block font-medium text-slate-900">{nome}</span>
      <span className={juntarClasses('block text-xs leading-4', bloqueio ? 'text-red-800' : 'text-slate-600')}>
        {bloqueio || descricaoDoPadrao(nova, dias[0]!).regra}
      </span>
    </th>
    {dias.map((dia, i) => {
      // Worked out from the pattern on each render and not stored per day, so a touch has to
      // change the pattern itself.
      const trabalha = trabalhaPeloPadrao(nova, dia)
      return (
        <td key={dia}>
          <button
            type="button"
            disabled={tipoDeDistribuicao(nova.tipoJornada) === 'nenhum'}
            aria-label={`${nome}, ${diaBr(dia)}: ${trabalha ? 'trabalha' : 'folga'}`}
            onClick={() => aoTocar(dia)}
            className={juntarClasses(
              CELULA,
              corDoDia(trabalha),
              !i && 'ring-1 ring-marca-600',
              !!bloqueio && 'opacity-45',
            )}
          >
            {!trabalha && 'folga'}
          </button>
        </td>
      )
    })}
    <td>
      <BotaoIcone title={`Tirar ${nome} da equipe`} onClick={aoTirar}>
        <X aria-hidden size={16} />
      </BotaoIcone>
    </td>
  </tr>
)

interface PropsDoResultado {
  resultado: EquipeCriada
  posto: Posto | undefined
  aoFechar: () => void
}

/**
 * Success can be partial, so those who entered and those left out are shown together, each of the
 * latter with a reason. The check for missing data receives only the people created.
 */
const Resultado = ({ resultado: { criadas, deFora }, posto, aoFechar }: PropsDoResultado) => (
  <Janela open title={TITULO} aoFechar={aoFechar} footer={<Botao onClick={aoFechar}>Concluir</Botao>}>
    <div className="flex flex-col gap-3 text-sm">
      <p>
        <strong>{pluralizar(criadas.length, 'entrou', 'entraram')} no posto</strong>
        {criadas.length > 0 && `: ${criadas.map(({ nome }) => nome).join(', ')}`}
      </p>
      {deFora.map(({ nome, motivo }) => (
        <Aviso key={nome} gravidade="impede">
          <strong>{nome}</strong> ficou de fora: {motivo}
        </Aviso>
      ))}
      {posto && <OQueFaltaNaEquipe posto={posto} funcionarioIds={criadas.map(({ funcionarioId }) => funcionarioId)} />}
    </div>
  </Janela>
)

interface Props {
  cadastros: Cadastros
  postoId?: string
  aoFechar: () => void
}

export function JanelaDaEquipe({ cadastros: aoVivo, postoId: postoInicial = '', aoFechar }: Props) {
  const hoje = useHoje()
  // Read on every render, apart from the hook's day that drives the grid. The start date is
  // compared with this one and cannot go beyond it.
  const verdadeiro = diaDeHoje()
  const notificar = useToast()
  const pode = useDireitosNasEscalas()
  const liberar = useLiberar()
  // The prop only sets the first value; after that the user's choice rules, even if the prop
  // changes.
  const [postoId, setPostoId] = useState(postoInicial)
  // Holds just the fields the user touched. Everything else keeps following the chosen post.
  const [escolhas, setEscolhas] = useState<Jornada>({})
  const [pessoas, setPessoas] = useState<readonly string[]>([])
  // Keyed by person and not emptied when someone is removed, so taking a person out and adding
  // them again brings the adjusted days back.
  const [ajustados, setAjustados] = useState<Readonly<Record<string, PadraoDaPessoa>>>({})
  // Enquanto grava, a grade fica como estava: quem acabou de entrar apareceria barrado por já estar no posto.
  const [aoCriar, setAoCriar] = useState<Cadastros | null>(null)
  const [resultado, setResultado] = useState<EquipeCriada | null>(null)
  const [desde, setDesde] = useState<Dia>(hoje)
  // From the click on save onwards the frozen copy wins over the live records.
  const cadastros = aoCriar ?? aoVivo
  // The user's choices lie over the post's hours. If the post gives 07:00 to 19:00 and the user
  // changes the exit to 18:00, the result is 07:00 to 18:00, and the 18:00 stays when another post
  // is picked.
  const jornada = { ...jornadaDoPosto(cadastros.postoDe(postoId)), ...escolhas }
  // These people already have a schedule to close, so the start date field is shown for them and
  // applies to them alone.
  const vemDeOutraEscala = pessoas.filter(funcionarioId =>
    jaTinhaEscala({ ...jornada, funcionarioId }, cadastros, hoje),
  )
  // A que não o diz vale do dia em que se grava, que já pode ser outro.
  const noPostoDesde = vemDeOutraEscala.length && desde !== verdadeiro ? desde : undefined
  // Checked only against the people who come from another schedule, since they are the ones a past
  // start date can reach.
  const diaFechado = useMesFechadoDesde(noPostoDesde, verdadeiro, vemDeOutraEscala.map(cadastros.pessoaDe))
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    postoId: !postoId && 'Escolha o posto.',
    horario: faltaNoHorario(jornada),
    pessoas: !pessoas.length && 'Escolha quem entra na equipe.',
    desde: erroNoPostoDesde(noPostoDesde, verdadeiro),
  }))
  // This return must stay below every hook call, because React needs the same hooks in the same
  // order on each render.
  if (resultado) return <Resultado resultado={resultado} posto={cadastros.postoDe(postoId)} aoFechar={aoFechar} />

  const { tipoJornada = '' } = jornada
  const deTodos = folgasDeTodos(cadastros.postoDe(postoId), tipoJornada, hoje)
  // One pattern comes back per position in the team, so adding or removing someone can shift the
  // days of everybody not adjusted by hand.
  const repartidos = distribuirPadroes(tipoJornada, pessoas.length, hoje, deTodos)
  // An adjustment counts only under the schedule type it was made for. Days touched under 12x36
  // are ignored after switching to 5x2, and return if the user goes back to 12x36.
  const padraoDe = (id: string, i: number) =>
    ajustados[id]?.tipoJornada === tipoJornada ? ajustados[id] : repartidos[i]!
  // The spread order matters: the person's pattern overrides the shared hours, and the identity
  // fields come after both. The start date is added only for those with an earlier schedule; for
  // the rest the spread of false adds nothing.
  const membros = pessoas.map((funcionarioId, i) =>
    membroDaEquipe(
      {
        ...jornada,
        ...padraoDe(funcionarioId, i),
        funcionarioId,
        postoId,
        ...(vemDeOutraEscala.includes(funcionarioId) && { noPostoDesde }),
      },
      cadastros,
      hoje,
      liberar,
    ),
  )
  const dias = diasSeguidos(hoje, DIAS_NA_GRADE)
  // With no post chosen the filter keeps nobody, so people whose assignment has an empty post are
  // not taken for colleagues.
  const jaNoPosto = cadastros.escalas.filter(
    lotacao => postoId && lotacao.postoId === postoId && lotacaoEmVigor(lotacao),
  )
  // Coverage joins those already at the post with the new members, but blocked ones are left out
  // because they would not enter. With two at the post and three members, one of them blocked, a
  // day can reach four at most.
  const cobertura = coberturaNosDias(
    [...jaNoPosto, ...membros.flatMap(({ nova, bloqueio }) => (bloqueio ? [] : nova))],
    dias,
  )
  const dosRepousos = avisoDosRepousos(repousosDaEscala(jornada), hoje)

  // Stops on a form error or a closed month before anything is written. The frozen copy is set
  // before the wait, and the same copy goes to lotarEquipe, so the grid and the saving work from
  // the same records.
  async function criar() {
    if (cobrarErros() || diaFechado) return
    setAoCriar(cadastros)
    const feito = await lotarEquipe(membros, cadastros, pode.gravarPeriodo)
    const criadas = feito.criadas.length
    const deFora = feito.deFora.length
    const aviso = `${pluralizar(criadas, 'escala criada', 'escalas criadas')}${deFora ? ` — ${deFora} ficou de fora` : ''}.`
    // No toast when nobody entered, as the result window already gives the reasons. A partial
    // success uses the error tone so that those left out are noticed.
    if (criadas) notificar(aviso, deFora ? 'error' : 'success')
    setResultado(feito)
  }

  return (
    <Janela
      open
      size="xl"
      title={TITULO}
      alterada={pessoas.length > 0}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Criar as escalas', gravando: !!aoCriar, aoClicar: criar }}
    >
      <div className="flex flex-col gap-4">
        <CampoDoPosto cadastros={cadastros} valor={postoId} erro={erros.postoId} aoMudar={setPostoId} />
        <CamposDaJornada
          jornada={jornada}
          turnosDoPosto={turnosDoPosto(cadastros.postoDe(postoId), tipoJornada)}
          erroNoHorario={erros.horario}
          aoMudar={mudanca => setEscolhas({ ...escolhas, ...mudanca })}
          aoMudarOTipo={tipo => setEscolhas({ ...escolhas, tipoJornada: tipo })}
        />
        {dosRepousos && <Aviso>{dosRepousos}</Aviso>}
        {pessoas.length < MAXIMO_DA_EQUIPE && (
          <SeletorDeQuemLotar
            rotulo="Acrescentar à equipe"
            cadastros={cadastros}
            fora={pessoas}
            valor=""
            erro={erros.pessoas}
            aoMudar={id => id && setPessoas([...pessoas, id])}
          />
        )}
        {vemDeOutraEscala.length > 0 && (
          <CampoForm
            label="Quem já tinha escala entra no posto em"
            hint={`${emLista(vemDeOutraEscala.map(id => cadastros.pessoaDe(id)?.nome || 'Pessoa sem nome'))}: até à véspera, o ponto e a folha contam só a escala de antes.`}
            error={erros.desde}
          >
            <CampoData value={desde} max={verdadeiro} aoMudar={setDesde} className="w-56" />
          </CampoForm>
        )}
        <AvisoDoMesFechado dia={diaFechado} />
        <NotaDoFormulario>
          As folgas e os plantões se repartem sozinhos entre quem você escolher. Toque num dia para mudar os de uma
          pessoa.
        </NotaDoFormulario>
        {membros.length > 0 && (
          <GradeDeDias rotulo="Os dias da equipe" dias={dias} cobertura={cobertura} descoberto={i => !cobertura[i]}>
            {membros.map((membro, i) => {
              // The touch starts from the pattern on display, shared out or already adjusted, and
              // stores the whole altered pattern under this id. From then on changes in team size
              // no longer move this person's days.
              const id = membro.nova.funcionarioId
              return (
                <LinhaDoMembro
                  key={id}
                  membro={membro}
                  dias={dias}
                  aoTocar={dia => setAjustados({ ...ajustados, [id]: alternarFolga(padraoDe(id, i), dia) })}
                  aoTirar={() => setPessoas(pessoas.filter(outra => outra !== id))}
                />
              )
            })}
          </GradeDeDias>
        )}
        {postoId && (
          <EscalarPorEmergencia
            travas={membros.flatMap(({ daLei }) => daLei.map(({ id }) => id))}
            contexto={cadastros.contextoDe(postoId)}
          />
        )}
      </div>
    </Janela>
  )
}
