/*
 * Decides who reads and who writes absences, their health data, vacations, the closed 13th salary
 * and terminations, and who opens the certificate files. A write arrives as a change with `antes`
 * and `depois`: the first is missing on creation, the second on deletion. The checks return false
 * when the person lacks the right, and hand `recusarSe` a sentence when the right is there but the
 * data stands in the way. That is why permission is tested first and the sentences come after it.
 */
import type { MudancaDeDocumento, OutroRegistro, Procura, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type RegrasDeArquivos, UM_MEGA } from '@nuvem/comum/arquivos'
import { recusarSe } from '@nuvem/comum/erros'
import { mudou, naoApaga, soMudou } from '@nuvem/comum/mudanca'
import { ehDiaIso } from '@/data/calendario/dias'
import { diasAbonados } from '@/escalas/jornada/ausenciasPorDia'
import { corrigeOPonto } from '@/ponto/frequencia/acessoDaFrequencia'
import { type Ator, atorPode, atorPodeMudar, doServidor, leituraDe } from '@/sessao/permissoes/ator'
import { assinaOsCampos } from '@/sessao/permissoes/autoria'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { podeFecharODecimo } from '@/sessao/permissoes/direitos'
import { camposSoDe } from '@/sessao/permissoes/leitores'
import { registroDoArquivo } from '@/sessao/permissoes/registroDoArquivo'
import { respeitaORecibo, respeitaOSaldo } from './ferias/regrasDeGravacao'
import { LEITORES_DA_OCORRENCIA, LEITORES_DAS_FERIAS } from './leitores'
import type { Ocorrencia } from './tipos'

/**
 * Shared by the absence and by its written reason, so that both ask for the same reading and
 * writing rights.
 */
const registraAusencias = (quem: Ator, mudanca: MudancaDeDocumento) =>
  leColecaoInteira('ocorrencias', quem) && atorPodeMudar(quem, mudanca)

/** Quem decide na agenda, ou sem sinal, pode não ter visto o que um colega decidiu. */
function aindaSeDecide(mudanca: MudancaDeDocumento): void {
  // Counts on `antes` being there: `respeitaAAgenda` calls this only for a change of `aprovacao`
  // between two existing states.
  const { aprovacao, aprovacaoPor } = mudanca.antes as unknown as Ocorrencia
  // Em Atestados vê-se o que já se decidiu, e muda-se de ideia.
  if (mudou(mudanca, 'situacao')) return
  // A decision that is still 'pendente', or was never filled in, passes; only one already taken is
  // refused.
  recusarSe(
    (aprovacao === 'aprovada' || aprovacao === 'recusada') &&
      `${aprovacaoPor?.nome || 'Um colega'} já tinha ${aprovacao === 'aprovada' ? 'aprovado' : 'recusado'} esta falta.`,
  )
}

/**
 * A 'Falta' with no `aprovacao` at all counts as discounting, since only 'pendente' and 'recusada'
 * hold it back. A null absence gives false.
 */
const desconta = (ausencia: Ocorrencia | null): boolean =>
  ausencia?.status === 'Falta' && ausencia.aprovacao !== 'pendente' && ausencia.aprovacao !== 'recusada'

/** Lançada já valendo, ou aprovada depois, a falta da agenda não tira o dia de que o DP recebeu o atestado. */
function poupaODiaAbonado(mudanca: MudancaDeDocumento, procurar: Procura): void {
  const [antes, depois] = [mudanca.antes, mudanca.depois] as unknown as (Ocorrencia | null)[]
  // Only the passage into discounting is examined. From 'pendente' to 'aprovada' the search goes
  // on; an absence that already discounted can still have other fields edited, and a deletion
  // leaves here because `depois` is null.
  if (depois?.origem !== 'agenda' || !desconta(depois) || desconta(antes!)) return
  const dela = procurar<Ocorrencia>('ocorrencias', [['funcionarioId', '==', depois.funcionarioId]])
  recusarSe(
    diasAbonados(dela).has(depois.data) &&
      `Este dia já está abonado, e a falta o descontaria${antes ? ': recuse-a.' : '. Atualize a agenda.'}`,
  )
}

function respeitaAAgenda(quem: Ator, mudanca: MudancaDeDocumento, procurar: Procura): boolean {
  // Changing `aprovacao` on an existing record asks for 'escalaAprovarFalta'; any other change to
  // an agenda absence asks for 'escalaMarcarFalta'. The rest needs neither.
  const { antes, depois } = mudanca
  const decide = !!antes && !!depois && mudou(mudanca, 'aprovacao')
  // Both sides are looked at, so changing `origem` in the same write does not drop the demand for
  // the agenda right.
  const daAgenda = antes?.origem === 'agenda' || depois?.origem === 'agenda'
  const pode = decide ? atorPode(quem, 'escalaAprovarFalta') : !daAgenda || atorPode(quem, 'escalaMarcarFalta')
  // The refusals come after the permission: whoever lacks it gets a plain false, and not the name
  // of the colleague who decided.
  if (pode && decide) aindaSeDecide(mudanca)
  if (pode) poupaODiaAbonado(mudanca, procurar)
  return pode
}

function emDiasQueExistem(mudanca: MudancaDeDocumento): boolean {
  // Deletions and edits that leave both days alone pass, so a record with an odd old date can
  // still be changed in its other fields.
  if (!mudanca.depois || (mudanca.antes && !mudou(mudanca, 'data') && !mudou(mudanca, 'dataFim'))) return true
  const { data, dataFim } = mudanca.depois
  // ISO days compare correctly as text: '2026-05-10' >= '2026-05-04' holds. An empty `dataFim` is
  // accepted, and an equal one means a single day.
  return ehDiaIso(data) && (!dataFim || (ehDiaIso(dataFim) && dataFim >= data))
}

const leFichas = (quem: Ator) => leColecaoInteira('funcionarios', quem)
const leSaude = (quem: Ator) => leColecaoInteira('ocorrencias_saude', quem)
/**
 * Reading health data is not enough to write it: one of 'inserir' or 'editar' is also needed.
 */
const cuidaDaSaude = (quem: Ator) => leSaude(quem) && (atorPode(quem, 'inserir') || atorPode(quem, 'editar'))

/** A falta que sai com a ausência volta quando ela cai: só a tira, e a marca para voltar, quem corrige o ponto. */
const respeitaOPonto = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  !mudanca.depois || !mudou(mudanca, 'abonouFaltas') || corrigeOPonto(quem)

const SO_DO_DP = camposSoDe('dp', LEITORES_DA_OCORRENCIA)
const SO_DA_FOLHA = camposSoDe('folha', LEITORES_DAS_FERIAS)

/** A equipe registra, e cuida das faltas da agenda. Conferir, corrigir e excluir o resto é do DP. */
function respeitaODp(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  if (leSaude(quem)) return true
  // On creation a missing `situacao` counts as 'recebido', so the team can register but not
  // deliver a record already checked.
  if (!antes) return (depois?.situacao ?? 'recebido') === 'recebido'
  // Without health access, an existing record is touched only if it came from the agenda. It may
  // be deleted, or edited while it has no `situacao` and gains none.
  return antes.origem === 'agenda' && (!depois || (!antes.situacao && !mudou(mudanca, 'situacao')))
}

/** Quem registra a falta escreve o motivo junto, ainda que depois não o possa ler; e só o apaga com ela. */
const gravaOMotivo = (quem: Ator, mudanca: MudancaDeDocumento, outro: OutroRegistro): boolean =>
  registraAusencias(quem, mudanca) &&
  (leSaude(quem) || !mudanca.antes || (!mudanca.depois && !outro('ocorrencias', mudanca.id)))

function reabreODecimo(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  // Anything that is not text becomes an empty reason, which the length test below then refuses.
  const motivo = typeof depois?.motivoReabertura === 'string' ? depois.motivoReabertura : ''
  const reabre =
    podeFecharODecimo(quem.role, quem.permissoes, quem.isSuperAdmin) &&
    depois?.situacao === 'reaberta' &&
    soMudou(mudanca, ['situacao', 'reabertaEm', 'reabertaPor', 'motivoReabertura', 'atualizadoEm'])
  // Closing a 13th through this table stops here, as does a reopening that touches a field outside
  // the list.
  if (!reabre) return false
  recusarSe(antes?.situacao !== 'fechada' && 'Este 13º já foi reaberto.')
  // The minimum ignores outer spaces and the maximum counts them: '  ok  ' has 2 letters and is
  // refused, while 501 characters fail even if some are blanks.
  recusarSe((motivo.trim().length < 5 || motivo.length > 500) && 'Escreva por que reabre o 13º, com 5 a 500 letras.')
  return true
}

const indices = [['funcionarioId', 'data'], ['status', 'funcionarioId'], ['grupoId'], ['postoId', 'data'], ['data']]

export const acesso: TabelaDeAcesso<Ator> = {
  ocorrencias: {
    ...leituraDe('ocorrencias'),
    ocultos: quem => (leSaude(quem) ? [] : SO_DO_DP),
    // `procurar` falls back to a search that finds nothing, so the agenda check can call it
    // without testing for it.
    escreve: (quem, mudanca, _, procurar = () => []) => {
      const pode =
        registraAusencias(quem, mudanca) &&
        respeitaODp(quem, mudanca) &&
        respeitaAAgenda(quem, mudanca, procurar) &&
        respeitaOPonto(quem, mudanca)
      // Bad dates get a sentence only when everything else allowed the write.
      recusarSe(
        pode && !emDiasQueExistem(mudanca) && 'Confira os dias da ausência: o último não vem antes do primeiro.',
      )
      return pode
    },
    assina: assinaOsCampos({ registradoPor: 'nome' }),
    indices,
  },
  ocorrencias_detalhe: { ...leituraDe('ocorrencias_detalhe'), escreve: gravaOMotivo, indices },
  ocorrencias_saude: {
    ...leituraDe('ocorrencias_saude'),
    // The health record carries the `grupoId` of the absence as its own id, which keeps one per
    // group. A deletion fails too, because without `depois` there is no `grupoId` to match.
    escreve: (quem, { id, depois }) => cuidaDaSaude(quem) && depois?.grupoId === id && !!depois.funcionarioId,
    indices: [['funcionarioId']],
  },
  cadastros_saude: {
    ...leituraDe('cadastros_saude'),
    escreve: (quem, mudanca) => leSaude(quem) && naoApaga(mudanca) && atorPodeMudar(quem, mudanca),
  },
  afastamentos_inss: doServidor('afastamentos_inss', ['funcionarioId']),
  ferias: {
    ...leituraDe('ferias'),
    ocultos: quem => (leFichas(quem) ? [] : SO_DA_FOLHA),
    // The receipt and the balance are checked last, once the person is known to read the staff
    // records and to be allowed the change.
    escreve: (quem, mudanca, outro, procurar) =>
      leFichas(quem) &&
      atorPodeMudar(quem, mudanca) &&
      respeitaORecibo(mudanca) &&
      respeitaOSaldo(quem.uid, mudanca, outro, procurar),
    indices: [['funcionarioId'], ['inicio'], ['fim']],
  },
  decimos_fechados: {
    ...leituraDe('decimos_fechados'),
    escreve: reabreODecimo,
    // The time is kept in UTC: a reopening at 22:30 on 30 November at UTC-3 is stored as 01:30 on
    // 1 December.
    assina: quem => ({ reabertaPor: quem.nome, reabertaEm: new Date().toISOString() }),
    indices: [['ano']],
  },
  decimos_fechados_linhas: doServidor(
    'decimos_fechados_linhas',
    ['registroId'],
    ['ano'],
    ['funcionarioId', 'ano'],
    ['deixouSaldo', 'ano'],
    ['linha.primeiraParcelaCentavos', 'ano'],
    ['linha.segundaParcelaCentavos', 'ano'],
  ),
  rescisoes: doServidor('rescisoes', ['funcionarioId'], ['situacao', 'dtDeslig'], ['aConcluir']),
}

/**
 * The paper follows the same two rules as the health records, so whoever may only read them opens
 * the file but does not send one.
 */
export const arquivos: RegrasDeArquivos<Ator> = {
  // "atestados/{pessoa}/…". O papel traz o diagnóstico: não pode ficar em "pessoal", que o financeiro abre.
  atestados: {
    le: leSaude,
    escreve: cuidaDaSaude,
    exige: registroDoArquivo({ colecao: 'funcionarios', parte: 3, outrosIds: 'juntouFichas' }),
    citadosEm: ['ocorrencias_detalhe'],
    especies: ['pdf', 'imagem'],
    maximo: 10 * UM_MEGA,
    protegida: true,
  },
}
