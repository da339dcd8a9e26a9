/*
 * Shows the form that swaps a duty between two people of the same post, or hands one over with no
 * day in return, and records the result. Each render recalculates the eligible colleagues, the
 * days that can pass, the order, its validation and the verdict from the form state and the data
 * read. The order stays null until both people's data are read and the needed days are chosen, and
 * without it there is no validation and the button stays disabled. On submit, the write runs
 * first; then the result is either a closing sentence or a list of duties handed to the parent to
 * be published.
 */
import { onde } from '@nuvem/cliente/banco'
import { useId, useState } from 'react'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { DIAS_DA_SEMANA_CURTOS, diaBr, diaEMes } from '@/data/calendario/textos'
import { useCollection, useDocumentosPorId } from '@/data/leituras/ganchos'
import { justificativaValida, MINIMO_DA_JUSTIFICATIVA } from '@/data/texto/justificativa'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { SE_JA_SE_PUBLICOU, turnoPublicado } from '../agenda/turno'
import { diasAusentes } from '../conferir/ausencias'
import { ListaDoVeredicto } from '../conferir/CaixaDoVeredicto'
import { aplicarLiberacoes } from '../conferir/liberacoes'
import { horarioDaJornada } from '../conferir/periodosDeTrabalho'
import { useLiberacoesValendo } from '../conferir/useLiberacoesValendo'
import { montarVeredicto } from '../conferir/veredicto'
import { lotacaoEmVigor } from '../jornada/lotacao'
import type { Lotacao, TrocaDeEscala } from '../tipos'
import { usePostosVisiveis } from '../usePostosVisiveis'
import { comOsFeriados } from '../valendo/lotacoesValendo'
import { gravarTroca } from './gravarTroca'
import { PeDoFormulario, type PropsDoFormulario } from './PeDoFormulario'
import type { TrocaPorPublicar } from './publicarTroca'
import { ehPermuta, TIPOS_DE_TROCA } from './rotulos'
import {
  DIAS_PARA_TROCAR,
  diasParaPassar,
  type PedidoDeTroca,
  type PlantaoTrocado,
  plantoesDaTroca,
  semDiaParaTrocar,
} from './troca'
import { useDadosDaPessoa } from './useDadosDaPessoa'
import { useLancamento } from './useLancamento'
import { validarTroca } from './validarTroca'

/**
 * The first entry is also the form's initial type, so reordering this list changes what a new form
 * opens with.
 */
const TIPOS = (['permuta', 'repasse'] as const).map(valor => ({ valor, rotulo: TIPOS_DE_TROCA[valor] }))

const EXPLICACAO: Record<TrocaDeEscala['tipo'], string> = {
  permuta: 'Cada um faz um dia do outro.',
  repasse: 'O colega faz o plantão, sem dia de volta.',
}

/** As lotações do posto que podem entrar numa troca, com o nome da ficha. */
function useEquipeDoPosto(postoId: string): Lotacao[] {
  // The query filters by post only; whether the assignment is in force is decided here, after the
  // read.
  const lotacoes = useCollection('escalas', onde('postoId', '==', postoId)).data.filter(lotacaoEmVigor)
  const fichas = useDocumentosPorId(
    'funcionarios_quadro',
    lotacoes.map(({ funcionarioId }) => funcionarioId),
  )
  // Whoever has no staff record in `fichas` is dropped, so the team may be empty until the records
  // arrive. Being a freelancer in either the record or the assignment is enough to be left out.
  // The name from the staff record replaces the one copied into the assignment.
  return lotacoes.flatMap(lotacao => {
    const ficha = fichas[lotacao.funcionarioId]
    const serve = ficha && estaAtivaEm(ficha) && !ehFreelancer(ficha) && !ehFreelancer(lotacao)
    return serve ? { ...lotacao, funcionarioNome: ficha.nome } : []
  })
}

interface PropsDoDia {
  rotulo: string
  dias: readonly Dia[]
  valor: Dia
  erro?: string
  aoMudar: (dia: Dia) => void
}

/**
 * The options keep the order of `dias`: each label starts with the weekday, so ordering by label
 * would break the date sequence. With no days to offer, the select is disabled and `erro` is the
 * place to say why.
 */
const EscolhaDoDia = ({ rotulo, dias, valor, erro, aoMudar }: PropsDoDia) => (
  <CampoForm label={rotulo} required error={erro}>
    <Selecao
      value={valor}
      ordenar={false}
      disabled={!dias.length}
      aoEscolher={aoMudar}
      vazio="Escolha…"
      opcoes={dias.map(dia => ({ id: dia, nome: `${DIAS_DA_SEMANA_CURTOS[diaDaSemana(dia)]}, ${diaBr(dia)}` }))}
    />
  </CampoForm>
)

interface PropsDaLiberacao {
  /** Nulo enquanto a pessoa não escolhe liberar. */
  motivo: string | null
  /**
   * Null takes the release back, while an empty text means the box is ticked and the reason is
   * still to be typed.
   */
  aoMudar: (motivo: string | null) => void
}

/**
 * Without the permission there is only a notice, so no reason can be entered. With it, the
 * checkbox is derived from `motivo !== null` rather than kept in its own state: ticking sends an
 * empty text, which opens the field, and unticking sends null, which also discards what was typed.
 */
function LiberarATrava({ motivo, aoMudar }: PropsDaLiberacao) {
  const { ator } = useAuth()
  if (!ator || !atorPode(ator, 'escalaLiberarTrava'))
    return <Aviso gravidade="info">Esta troca exige a permissão "Liberar a trava da escala": peça a quem tem.</Aviso>
  return (
    <div>
      <LinhaDeMarcar checked={motivo !== null} aoMudar={marcada => aoMudar(marcada ? '' : null)}>
        Liberar a trava para esta troca
      </LinhaDeMarcar>
      {motivo !== null && (
        <CampoForm
          label="Motivo da liberação"
          required
          hint={`Pelo menos ${MINIMO_DA_JUSTIFICATIVA} letras e duas palavras. Fica no registro, com o seu nome.`}
        >
          <CampoTexto value={motivo} maxLength={500} aoMudar={aoMudar} />
        </CampoForm>
      )}
    </div>
  )
}

/**
 * Person `a` is the one who gives up `aDia`. In a permuta both days are named; in a repasse only
 * `aDia` is, and `b` is the one who works it.
 */
function trocaLancada(pedido: PedidoDeTroca): string {
  const a = pedido.a.funcionarioNome
  const b = pedido.b.funcionarioNome
  const dia = diaEMes(pedido.aDia)
  return ehPermuta(pedido)
    ? `Troca lançada: ${a} e ${b} trocaram ${dia} por ${diaEMes(pedido.bDia)}.`
    : `Troca lançada: ${b} faz o plantão de ${dia} no lugar de ${a}.`
}

interface Props extends PropsDoFormulario {
  /**
   * Called after the swap is written, and only if at least one of the duties taken away was
   * already published.
   */
  aoFicarPorPublicar: (troca: TrocaPorPublicar) => void
}

export function FormularioDaTroca({ lotacao, dia, aoConcluir, aoCancelar, aoFicarPorPublicar }: Props) {
  const idDoColega = useId()
  const hojeISO = hoje()
  // `aDia` starts as the day opened in the agenda, but it only counts if it is among the days that
  // can pass; see the derived `aDia` below.
  const [form, setForm] = useState({ tipo: TIPOS[0]!.valor, colegaId: '', aDia: dia, bDia: '', motivo: '' })
  const [motivoDeLiberar, setMotivoDeLiberar] = useState<string | null>(null)
  const mudar = (campos: Partial<typeof form>) => setForm(atual => ({ ...atual, ...campos }))
  const { salvando, erro, lancar } = useLancamento('a troca', aoConcluir)
  const { data: postos } = usePostosVisiveis()
  const liberacoes = useLiberacoesValendo()
  const equipe = useEquipeDoPosto(lotacao.postoId)
  // Compares the person, not the assignment, so a second assignment of the same person at this
  // post is not offered as a colleague.
  const colegas = equipe.filter(({ funcionarioId }) => funcionarioId !== lotacao.funcionarioId)
  // The entry from the team carries the name from the staff record. The prop covers the time
  // before the team is read and the case of someone the team filter leaves out.
  const a = equipe.find(({ id }) => id === lotacao.id) ?? lotacao
  // `colegaId` holds the id of the colleague's assignment, not of the person.
  const b = colegas.find(({ id }) => id === form.colegaId) ?? null

  // A janela parte de hoje, a não ser que o dia aberto na agenda fique além dela.
  const inicio = dia < somarDias(hojeISO, DIAS_PARA_TROCAR) ? hojeISO : dia
  // First and last day, both included, hence the minus one: a window of 30 days opening on the 1st
  // would end on the 30th.
  const janela = [inicio, somarDias(inicio, DIAS_PARA_TROCAR - 1)]
  const deA = useDadosDaPessoa(a.funcionarioId, janela)
  // Hooks must run on every render, so the call is made with an empty id while no colleague is
  // chosen.
  const deB = useDadosDaPessoa(b?.funcionarioId ?? '', janela)
  const periodo = { de: inicio, ate: janela[1]! }
  const comFeriadosA = comOsFeriados(a, periodo, deA.expedientes)
  const comFeriadosB = b && comOsFeriados(b, periodo, deB.expedientes)
  const ausentes = {
    a: diasAusentes(a.funcionarioId, deA.ferias, deA.ocorrencias),
    b: diasAusentes(b?.funcionarioId ?? '', deB.ferias, deB.ocorrencias),
  }
  // Each list is calculated with both schedules as input, so choosing another colleague can change
  // the days offered for `a` too. The colleague's list is empty until there is a colleague.
  const diasDeA = diasParaPassar(comFeriadosA, comFeriadosB, inicio, DIAS_PARA_TROCAR, ausentes.a)
  const diasDeB = comFeriadosB ? diasParaPassar(comFeriadosB, comFeriadosA, inicio, DIAS_PARA_TROCAR, ausentes.b) : []
  // The stored choice counts only while it is still in the list. If a new colleague makes the 12th
  // unavailable, the field goes blank and the order becomes null, but the 12th stays in the form
  // and returns if the list offers it again.
  const aDia = diasDeA.includes(form.aDia) ? form.aDia : ''
  const bDia = diasDeB.includes(form.bDia) ? form.bDia : ''
  const semDia = semDiaParaTrocar(comFeriadosA, comFeriadosB, form.tipo, inicio, ausentes)
  const erroDeLeitura = deA.erro ?? deB.erro
  const lido = !deA.carregando && !deB.carregando && !erroDeLeitura

  // A repasse needs only `aDia`; a permuta needs both days. A read still running or failed also
  // keeps the order null, so nothing is validated on partial data.
  const pedido = lido && b && aDia && (bDia || !ehPermuta(form)) ? { ...form, a, b, aDia, bDia: bDia || null } : null
  const posto = (id: string) => postos.find(um => um.id === id)
  const contexto = { postoId: a.postoId, clienteId: posto(a.postoId)?.clienteId }
  const validacao =
    pedido &&
    validarTroca(pedido, {
      a: deA,
      b: deB,
      hojeISO,
      nomeDoPosto: id => posto(id)?.nome,
      // Standing releases are applied with the time of this calculation and the context of this
      // post and its client.
      liberar: veredicto => aplicarLiberacoes(veredicto, liberacoes, agoraEmISO(), contexto),
    })
  // There are three levels: `impede` blocks outright, `travas` block until released with a reason,
  // and `cuidados` are only shown.
  const { impede = [], avisos: travas = [], cuidados = [] } = validacao ?? {}
  const regras = [...new Set(travas.map(({ regra }) => regra))]
  // A valid reason alone is not enough: with no lock to lift, the result is null and no release is
  // passed to the write. The distinct rules go with the reason, so the release says what it
  // lifted.
  const liberacao = regras.length && justificativaValida(motivoDeLiberar) ? { motivo: motivoDeLiberar!, regras } : null
  // A release moves the locks from blocks to warnings instead of hiding them. With one lock and
  // one `cuidado`, the verdict shows one block and one warning before the release, then no blocks
  // and two warnings after it.
  const presas = liberacao ? [] : travas
  const veredicto = montarVeredicto({
    bloqueios: [...impede, ...presas].map(({ texto }) => ({ id: '', texto })),
    avisos: [...(liberacao ? travas.map(({ texto }) => texto) : []), ...cuidados],
  })

  // Worked out in order: whether published duties are affected, then the write, then the message.
  // The first step uses the shifts already read for the validation, before the write can change
  // them. If the write fails, the error leaves this function and nothing is handed on for
  // publishing.
  async function trocar(pedido: PedidoDeTroca) {
    const publicados = [...deA.turnos, ...deB.turnos].filter(turnoPublicado)
    // Post, day and person must all match: a published shift of the same person on the same day at
    // another post does not count.
    const estavaPublicado = ({ data, funcionarioId }: PlantaoTrocado) =>
      publicados.some(
        turno => turno.postoId === a.postoId && turno.data === data && turno.funcionarioId === funcionarioId,
      )
    const saem = plantoesDaTroca(pedido, 'tira').some(estavaPublicado)
    // `validacao` cannot be null here, because the button that leads to this call requires
    // `validacao.podeGravar`.
    await gravarTroca(pedido, validacao!, liberacao)
    if (!saem) return trocaLancada(pedido)
    const texto = `${trocaLancada(pedido)} ${SE_JA_SE_PUBLICOU}`
    // The message travels with the duties to be published, so this path returns no sentence of its
    // own.
    aoFicarPorPublicar({ texto, plantoes: plantoesDaTroca(pedido, 'da') })
    return ''
  }

  // The verdict is hidden while saving. The release box appears only when there are locks and no
  // outright block, since a release lifts nothing in `impede`. At the foot, a save error takes
  // precedence over a read error.
  return (
    <div className="flex min-w-0 flex-col gap-3">
      <h3 className="text-sm font-semibold text-slate-900">{`Troca de ${a.funcionarioNome || 'plantão'}`}</h3>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <Segmentos rotulo="Tipo da troca" valor={form.tipo} opcoes={TIPOS} aoMudar={tipo => mudar({ tipo })} />
        <span className="text-sm text-slate-600">{EXPLICACAO[form.tipo]}</span>
      </div>
      <CampoForm label="Colega" required hint="Do mesmo posto.">
        <SeletorPessoa
          id={idDoColega}
          valor={form.colegaId}
          aoMudar={colegaId => mudar({ colegaId })}
          opcoes={colegas.map(colega => ({
            id: colega.id,
            nome: colega.funcionarioNome ?? '',
            detalhe: [colega.tipoJornada, horarioDaJornada(colega)].filter(Boolean).join(' · '),
          }))}
        />
      </CampoForm>
      <div className="grid grid-cols-[repeat(auto-fit,minmax(12rem,1fr))] gap-3">
        <EscolhaDoDia
          rotulo="Dia que passa ao colega"
          dias={diasDeA}
          valor={aDia}
          erro={semDia.dia}
          aoMudar={aDia => mudar({ aDia })}
        />
        {ehPermuta(form) && (
          <EscolhaDoDia
            rotulo="Dia do colega que faz em troca"
            dias={diasDeB}
            valor={bDia}
            erro={semDia.diaDoColega}
            aoMudar={bDia => mudar({ bDia })}
          />
        )}
      </div>
      <CampoForm label="Motivo da troca" required>
        <CampoTexto value={form.motivo} maxLength={300} aoMudar={motivo => mudar({ motivo })} />
      </CampoForm>
      {!salvando && <ListaDoVeredicto veredicto={veredicto} />}
      {travas.length > 0 && !impede.length && <LiberarATrava motivo={motivoDeLiberar} aoMudar={setMotivoDeLiberar} />}
      <PeDoFormulario
        rotulo="Lançar a troca"
        erro={erro || (erroDeLeitura && mensagemDeErro(erroDeLeitura, 'conferir a escala das duas pessoas'))}
        gravando={salvando}
        disabled={!validacao?.podeGravar || presas.length > 0}
        aoCancelar={aoCancelar}
        aoClicar={() => lancar(() => trocar(pedido!))}
      />
    </div>
  )
}
