/*
 * Runs the form that puts one or more people on a post's shift, for one day or a period.
 * `useCobertura` holds the request and the chosen ids and derives the rest from them on each
 * render: the days, the candidates, the suggestions, the checks and the first problem.
 * `FormularioDaCobertura` applies the releases to the verdict, asks for the rest acknowledgement
 * and enables saving only when nothing is pending. `gravarCobertura` then receives what was shown
 * on screen, and the form closes only if saving succeeds.
 */
import { useEffect, useMemo, useRef, useState } from 'react'
import { ehFreelancer, temEscalaDeFreelancer } from '@/cadastro/vinculo'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import { emLista, primeiroNome } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { CaixaDoVeredicto } from '../../conferir/CaixaDoVeredicto'
import { chaveDosDescansos } from '../../conferir/conflitoDaNoite'
import { useVeredictoLiberado } from '../../conferir/useLiberacoesValendo'
import { AVISO_CLT_COMO_DIARIA } from '../../extras/extra'
import { naoLancaDiariaDe, OUTRA_PESSOA_LANCA } from '../../extras/propriaDiaria'
import { conflitoNaMarcacao, diasACobrir, MAXIMO_DIAS_A_COBRIR, pessoasDaCelula } from '../../jornada/coberturas'
import type { Lotacao, Posto } from '../../tipos'
import { pedidosNoDia } from '../../valendo/expedientes'
import type { CelulaDoDia } from '../celulas'
import { impedimento } from '../equipeParaEscalar'
import type { Agenda } from '../useAgenda'
import { CamposDaCobertura } from './CamposDaCobertura'
import { CienciaDoDescanso } from './CienciaDoDescanso'
import { conferenciaDaCobertura, descansoNaCobertura, semanaDaCobertura } from './conferenciaDaCobertura'
import { EscolhaDeCandidatos } from './EscolhaDeCandidatos'
import { gravarCobertura } from './gravarCobertura'
import {
  lotacaoACobrir,
  lugarAberto,
  lugarACobrir,
  type PedidoDeCobertura,
  quemVaiDeReforco,
  textoDoReforco,
  VAGA_EM_ABERTO,
} from './pedidoDeCobertura'
import { sugestoesDeCobertura } from './sugestoesDeCobertura'
import { useCandidatos } from './useCandidatos'

/**
 * Shown only when a period is set and nobody is chosen yet, before there is any verdict to
 * display.
 */
const O_QUE_SE_CONFERE =
  'Ao escalar o período, o sistema confere duas coisas. O descanso de 11 h entre um turno e outro: se algum tiver menos, nada é gravado e a lista aparece aqui. As horas da semana com todos os turnos: se passarem do limite, a tela mostra quantas — e, se travar, a liberação aparece aqui.'

interface Props {
  agenda: Agenda
  posto: Posto
  celula: CelulaDoDia
  lotacoes: readonly Lotacao[]
  cobertoId?: string
  aoSair: () => void
}

/**
 * Without a `cobertoId` the form opens on the vacancy. The prop only seeds the state: a different
 * value arriving later doesn't change a form already on screen.
 */
function useCobertura({ agenda, posto, celula, lotacoes, cobertoId = VAGA_EM_ABERTO }: Props) {
  const { ator } = useAuth()
  const { pessoaDe, postoDe, hoje, escalas, expedientes } = agenda
  const { data } = celula
  const nomeDe = (id: string) => pessoaDe.get(id)?.nome
  const aCobrir = pessoasDaCelula({ pessoasDaCelula: celula.pessoas, lotadosDoPosto: lotacoes, nomeDe, dataISO: data })
  // Builds a predicate on `funcionarioId`, so the same test finds a person both among those to
  // cover and among the post's assignments.
  const dele = (id: string) => (registro: { funcionarioId: string }) => registro.funcionarioId === id
  // Gathers the fields that depend on who is covered. It serves the initial state and each later
  // change of person, so both fill the request by the same rule.
  const cobrindo = (id: string) => ({
    cobertoId: id,
    ...lugarACobrir(celula, aCobrir.find(dele(id)), lotacoes.find(dele(id))),
  })
  // The initialiser runs on the first render only, so later updates of the agenda don't overwrite
  // what the user has typed. An empty `ate` means just this day.
  const [pedido, setPedido] = useState<PedidoDeCobertura>(() => ({
    ...cobrindo(cobertoId),
    ate: '',
    comoDiaria: false,
  }))
  const [ids, setIds] = useState<string[]>([])

  // Undefined for a vacancy and for nobody; `cobre` below tells those two apart through
  // `pedido.cobertoId`.
  const coberto = aCobrir.find(dele(pedido.cobertoId))
  const lotacaoDoCoberto = useMemo(
    () => lotacaoACobrir(pedido.cobertoId, { postoId: posto.id, data }, { escalas, expedientes }),
    [pedido.cobertoId, posto.id, data, escalas, expedientes],
  )
  // Turns the requested range into the days that will really be written. `cortado` says the range
  // passed the maximum, and `naoPedidos` lists the days left out because the post asks for nobody.
  const { dias, cortado, naoPedidos } = diasACobrir({
    deISO: data,
    ateISO: pedido.ate,
    lotacaoDoCoberto,
    pedeGente: dia => pedidosNoDia(posto, dia, expedientes) > 0,
  })
  // The last covered day bounds what is loaded for the candidates. The `!` relies on `diasACobrir`
  // returning at least one day.
  const candidatos = useCandidatos(agenda, celula, dias.at(-1)!, ids)
  const { equipe, vidaDe } = candidatos
  // Stays empty until both ends are filled, so no half-written range reaches the checks. 07:00 and
  // 19:00 give "07:00–19:00".
  const horario = pedido.entrada && pedido.saida ? `${pedido.entrada}–${pedido.saida}` : ''
  // Looks at the clicked day alone, even in a period. Suggestions and the rest hint on each row
  // use it, so they don't change when the end date does; the final check uses `alvo`, with all the
  // days.
  const noDia = useMemo(
    () => ({ postoId: posto.id, dias: [data], horario, hoje, nomeDoPosto: (id: string) => postoDe.get(id)?.nome }),
    [posto.id, data, horario, hoje, postoDe],
  )
  const sugestoes = useMemo(
    () =>
      sugestoesDeCobertura({
        equipe: equipe.filter(({ afastadaPor }) => !afastadaPor),
        funcoes: [pedido.funcao],
        municipio: posto.municipio,
        cidadeDe: id => pessoaDe.get(id)?.cidade,
        semanaDe: id => semanaDaCobertura(vidaDe(id), noDia),
      }),
    [equipe, pedido.funcao, posto.municipio, pessoaDe, vidaDe, noDia],
  )

  // Filtering `equipe` gives the team's order rather than the order of the clicks, and leaves out
  // an id that is no longer in the team.
  const marcados = equipe.filter(({ funcionarioId }) => ids.includes(funcionarioId))
  const impedido = marcados.find(impedimento)
  const escolhidos = marcados.map(({ funcionarioId }) => vidaDe(funcionarioId))
  const quemVai = escolhidos.map(({ pessoa }) => pessoa)
  // True when the user may not enter the daily pay of someone chosen and that person would be paid
  // by the day. The bond is tested on each day because it can change midway: a freelancer until
  // Wednesday, hired on Thursday, still counts for a cover from Tuesday to Thursday.
  const pagaASi = escolhidos.some(
    ({ pessoa, escalas }) =>
      naoLancaDiariaDe(ator, pessoa.id) &&
      (pedido.comoDiaria ||
        dias.some(dia => ehFreelancer(naData(pessoa, dia))) ||
        temEscalaDeFreelancer(pessoa.id, escalas)),
  )
  const alvo = { ...noDia, dias }
  // Three outcomes: a person gives id, name and reason; a non-empty id with no person behind it
  // gives a vacancy; an empty id gives null, a shift with no counterpart. This depends on
  // `VAGA_EM_ABERTO` being a non-empty text.
  const cobre = coberto
    ? { funcionarioId: coberto.funcionarioId, nome: coberto.nome, motivo: pedido.motivo }
    : pedido.cobertoId
      ? { motivo: 'vaga' as const }
      : null
  // `problema` carries one message, the first that applies, from an impeded person down to a
  // conflict in the selection. The date test compares ISO texts, whose alphabetical order is also
  // the calendar order, and an empty `ate` skips it.
  return {
    ...candidatos,
    pedido,
    aCobrir,
    ids,
    sugestoes,
    escolhidos,
    alvo,
    cobre,
    reforcos: quemVaiDeReforco(quemVai, pedido, posto, celula),
    lugarAberto: lugarAberto(quemVai, pedido, posto, celula),
    cortado,
    naoPedidos,
    ...conferenciaDaCobertura(escolhidos, alvo),
    problema:
      (impedido && `${impedido.nome}: ${impedimento(impedido)}.`) ||
      (pagaASi && OUTRA_PESSOA_LANCA) ||
      (pedido.ate && pedido.ate < data && 'O último dia vem antes do primeiro.') ||
      conflitoNaMarcacao(ids, coberto),
    mudar: (mudanca: Partial<PedidoDeCobertura>) => setPedido(atual => ({ ...atual, ...mudanca })),
    // Overwrites the fields tied to the covered person and keeps the others, such as whether to
    // pay as daily work.
    cobrir: (id: string) => setPedido(atual => ({ ...atual, ...cobrindo(id) })),
    alternar: (id: string) => setIds(ids.includes(id) ? ids.filter(outro => outro !== id) : [...ids, id]),
    descansoDe: (id: string) => descansoNaCobertura(vidaDe(id), noDia, data)?.texto,
  }
}

export function FormularioDaCobertura(props: Props) {
  const { agenda, posto, celula, aoSair } = props
  const cobertura = useCobertura(props)
  const { pedido, escolhidos, alvo, descansos, conferindo, erro, mudar } = cobertura
  const { gravar, gravando } = useGravacao()
  // Holds the key of the rests that were acknowledged, not a plain yes or no. When the covered
  // person, the hours or the rests change, the key no longer matches and the box unticks by
  // itself, with no effect needed to reset it.
  const [cienteDe, setCienteDe] = useState('')
  // Taken once, when the form opens, and kept through later renders. It goes to `gravarCobertura`
  // with `lugarAberto`, so saving knows what the user saw and since when.
  const [vagaVistaEm] = useState(agoraEmISO)
  const contexto = {
    postoId: posto.id,
    postoNome: posto.nome,
    clienteId: posto.clienteId,
    clienteNome: agenda.clienteDe.get(posto.clienteId)?.nome,
  }
  // From here on the blocks that count are those left after the releases in force, not the raw
  // ones in `cobertura.veredicto`.
  const veredicto = useVeredictoLiberado(cobertura.veredicto, contexto)
  const chave = chaveDosDescansos(pedido.cobertoId, alvo.horario, descansos)
  const faltaCiencia = descansos.length > 0 && cienteDe !== chave
  const periodo = alvo.dias.length > 1
  // A failed check comes first, since without it the week is unknown. While saving, the form's own
  // problem is hidden, but a failed check still shows.
  const problema = erro ? mensagemDeErro(erro, 'conferir a semana') : !gravando && cobertura.problema
  const pronta = escolhidos.length > 0 && !conferindo && !problema && !veredicto.bloqueios.length && !faltaCiencia
  const avisa = veredicto.bloqueios.length > 0 || veredicto.avisos.length > 0 || faltaCiencia || !!problema
  // Waits for the check to end, so the page doesn't scroll to warnings that are still being worked
  // out.
  const haQueLer = !conferindo && avisa
  const fimDosAvisos = useRef<HTMLDivElement>(null)
  // Runs when `haQueLer` changes, so further warnings don't scroll again while some are already
  // showing. "nearest" leaves the page still if the marker is in view, and the marker's scroll
  // margin keeps it clear of the sticky footer.
  useEffect(() => {
    if (haQueLer) fimDosAvisos.current?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  }, [haQueLer])

  async function escalar() {
    const { funcao, comoDiaria } = pedido
    const { cobre, reforcos, lugarAberto } = cobertura
    const comoSeViu = { vagaVistaEm, lugarAberto }
    const feita = { escolhidos, alvo, funcao, comoDiaria, descansos, cobre, reforcos: reforcos ?? [], ...comoSeViu }
    // A falsy result leaves the form open with the choices intact, so the user can try again.
    if (await gravar(() => gravarCobertura(feita, pedirConfirmacao), 'escalar')) aoSair()
  }

  // `funcoes` and `data` come after the spread so that they prevail over anything of the same name
  // in `cobertura`. A null `reforcos` hides the reinforcement note, while an empty list still
  // shows it. The daily-pay box appears when at least one chosen person is not a freelancer.
  return (
    <div className="flex flex-col gap-3.5">
      <CamposDaCobertura
        {...cobertura}
        funcoes={posto.previstos?.map(({ funcao }) => funcao) ?? []}
        data={celula.data}
      />
      {cobertura.cortado && (
        <NotaDoFormulario tom="atencao">
          Uma cobertura vai até {MAXIMO_DIAS_A_COBRIR} dias: os seguintes ficam de fora.
        </NotaDoFormulario>
      )}
      {cobertura.naoPedidos && (
        <NotaDoFormulario>
          {cobertura.naoPedidos.length > 1 ? 'Ficam' : 'Fica'} de fora {emLista(cobertura.naoPedidos.map(diaEMes))}: o
          posto não pede ninguém.
        </NotaDoFormulario>
      )}
      <EscolhaDeCandidatos
        equipe={cobertura.equipe}
        sugestoes={cobertura.sugestoes}
        escolhidos={cobertura.ids}
        aoAlternar={cobertura.alternar}
        descansoDe={cobertura.descansoDe}
      />
      {cobertura.reforcos && escolhidos.length > 0 && (
        <NotaDoFormulario>{textoDoReforco(escolhidos.length, cobertura.reforcos.length)}</NotaDoFormulario>
      )}
      {escolhidos.some(({ pessoa }) => !ehFreelancer(pessoa)) && (
        <LinhaDeMarcar
          checked={pedido.comoDiaria}
          aoMudar={comoDiaria => mudar({ comoDiaria })}
          detalhe={pedido.comoDiaria && AVISO_CLT_COMO_DIARIA}
        >
          Pagar ao empregado como diária
        </LinhaDeMarcar>
      )}
      {periodo && !escolhidos.length && <NotaDoFormulario>{O_QUE_SE_CONFERE}</NotaDoFormulario>}
      {escolhidos.length > 0 &&
        (conferindo ? (
          <NotaDoFormulario>Conferindo as horas da semana desta pessoa…</NotaDoFormulario>
        ) : (
          <CaixaDoVeredicto veredicto={veredicto} contexto={contexto} />
        ))}
      {descansos.length > 0 && (
        <CienciaDoDescanso
          descansos={descansos}
          periodo={periodo}
          nomeDe={id => primeiroNome(agenda.pessoaDe.get(id)?.nome)}
          ciente={!faltaCiencia}
          aoMarcar={ciente => setCienteDe(ciente ? chave : '')}
        />
      )}
      {problema && <NotaDoFormulario tom="erro">{problema}</NotaDoFormulario>}
      <div ref={fimDosAvisos} className="-mt-3.5 scroll-mb-20" />
      <div className="sticky -bottom-4 flex items-center justify-end gap-2 border-t border-slate-200 bg-white py-3">
        <p className="min-w-0 flex-1 truncate text-sm text-slate-600">
          {escolhidos.map(({ pessoa }) => primeiroNome(pessoa.nome)).join(', ') || 'Escolha quem vai.'}
        </p>
        <Botao variante="secundario" onClick={aoSair}>
          Cancelar
        </Botao>
        <Botao disabled={!pronta || gravando} onClick={escalar}>
          {periodo ? `Escalar ${alvo.dias.length} dias` : 'Escalar'}
        </Botao>
      </div>
    </div>
  )
}
