/*
 * Runs whichever connector action the screens name in `acao`, after checking who asks and what
 * they sent. The `ACOES` table gives each action its right, its input schema and its handler.
 * `executar` checks the environment, then the right, then the fields, and hands the parsed fields
 * to the handler. Rights of type `quemCuida` need the stored list of managers and go through
 * `cuida`; the other two are plain tests on the actor in `PODE`.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import type { Ator } from '@/sessao/permissoes/ator'
import { atoresDoAmbiente } from '@/sessao/servidor/quemAlcanca'
import { exigirAmbiente, umAmbiente } from '../../atender/servidor/doAmbiente'
import type { AcoesDoConector } from '../../contratos'
import { abreOEscritorio, cuidaDaConexao, ehAdmin, podeCriarGrupo } from '../direitos'
import type { ResponsaveisDaConexao } from '../tipos'
import * as conexao from './acoesDaConexao'
import * as conversas from './acoesDasConversas'
import * as grupos from './acoesDosGrupos'
import { anotarNoHistorico } from './historico'
import { garantirGestores, lugarDe } from './lugares'

/**
 * Trimming comes before the length check, so 4,096 characters with spaces around them still pass.
 */
const umTexto = z.string().trim().max(4_096)
const umaPessoa = z.object({ tipo: z.enum(['colaborador', 'prestador']), id: umId })
const doGrupo = z.object({ grupoId: umId })
/**
 * One ceiling for the three long lists: the people of a new group, those of `convidar` and the
 * `chaves` of `reenviarConvite`.
 */
const MAIOR_LISTA = 5_000

type QuemPode = 'quemCuida' | 'quemCriaGrupos' | 'quemAtende'

interface Acao<A extends keyof AcoesDoConector> {
  quem: QuemPode
  pede: z.ZodType<AcoesDoConector[A]['pede']>
  fazer: (pedido: AcoesDoConector[A]['pede'], contexto: Contexto) => Promise<AcoesDoConector[A]['responde']>
}

/**
 * `z.object` strips unknown keys, so handlers without input receive an empty object whatever else
 * the request carried.
 */
const nada = z.object({})
/**
 * The mapped type makes the compiler demand an entry for every key of `AcoesDoConector`. The same
 * keys become the accepted values of `acao`, so an entry added here can be called at once.
 */
const ACOES: { [A in keyof AcoesDoConector]: Acao<A> } = {
  candidatosDaConexao: { quem: 'quemCuida', pede: nada, fazer: conexao.candidatosDaConexao },
  definirGestores: {
    quem: 'quemCuida',
    pede: z.object({ uids: z.array(umId).max(200) }),
    fazer: conexao.definirGestores,
  },
  parear: { quem: 'quemCuida', pede: nada, fazer: conexao.parear },
  desparear: { quem: 'quemCuida', pede: nada, fazer: conexao.tirarComputador },
  qr: { quem: 'quemCuida', pede: nada, fazer: conexao.qr },
  desconectarNumero: { quem: 'quemCuida', pede: nada, fazer: conexao.desconectarNumero },
  definirReserva: {
    quem: 'quemCuida',
    pede: z.object({ telefone: z.string().max(40) }),
    fazer: conexao.definirReserva,
  },
  ritmo: {
    quem: 'quemCuida',
    pede: z.object({ intervaloMinMs: z.number(), intervaloMaxMs: z.number(), tetoPorHora: z.number() }),
    fazer: conexao.mudarRitmo,
  },
  reenviar: { quem: 'quemCuida', pede: z.object({ itemId: umId }), fazer: conexao.reenviar },

  responder: {
    quem: 'quemAtende',
    pede: z.object({ conversaId: umId, texto: umTexto }),
    fazer: conversas.responder,
  },
  comecar: { quem: 'quemAtende', pede: z.object({ pessoa: umaPessoa, texto: umTexto }), fazer: conversas.comecar },
  ler: { quem: 'quemAtende', pede: z.object({ conversaId: umId }), fazer: conversas.ler },

  criarGrupo: {
    quem: 'quemCriaGrupos',
    pede: z.object({
      chave: umId,
      tipo: z.enum(['trabalho', 'vagas']),
      nome: z.string().trim().max(100),
      descricao: z.string().trim().max(2_000),
      postoId: umId.optional(),
      pessoas: z.array(umaPessoa).max(MAIOR_LISTA),
      modo: z.enum(['manual', 'automatico']),
      confirmado: z.boolean(),
      publico: z.object({ posto: umId.optional() }).optional(),
    }),
    fazer: grupos.criarGrupo,
  },
  convidar: {
    quem: 'quemCriaGrupos',
    pede: doGrupo.extend({ pessoas: z.array(umId).max(MAIOR_LISTA) }),
    fazer: grupos.convidar,
  },
  reenviarConvite: {
    quem: 'quemCriaGrupos',
    pede: doGrupo.extend({ todos: z.literal(true).optional(), chaves: z.array(umId).max(MAIOR_LISTA).optional() }),
    fazer: grupos.reenviarConvite,
  },
  renovarLink: { quem: 'quemCriaGrupos', pede: doGrupo, fazer: grupos.renovarLink },
  promoverReserva: { quem: 'quemCriaGrupos', pede: doGrupo, fazer: grupos.promoverReserva },
}

/**
 * `Set<keyof AcoesDoConector>` checks the spelling of the names, while `ReadonlySet<string>` lets
 * `cuida` test a plain string.
 */
const REFAZEM_A_LISTA: ReadonlySet<string> = new Set<keyof AcoesDoConector>(['candidatosDaConexao', 'definirGestores'])

/**
 * An administrator who is not a manager gets false for `qr`, but may get true for
 * `definirGestores` when nobody in the environment passes `cuidaDaConexao` any longer.
 */
async function cuida(contexto: Contexto, acao: string): Promise<boolean> {
  const { ator, banco } = contexto
  const lista = await banco.ler<ResponsaveisDaConexao>(lugarDe(ator.orgId, 'wa_qr_gestores'))
  if (cuidaDaConexao(ator, lista)) return true
  if (!ehAdmin(ator) || !REFAZEM_A_LISTA.has(acao)) return false
  // Se todos saíram da empresa, ninguém mais poderia escolher os novos.
  return !(await atoresDoAmbiente(contexto, ator.orgId)).some(pessoa => cuidaDaConexao(pessoa, lista))
}

/**
 * `quemCuida` is left out because its answer needs a database read. A new value in `QuemPode` will
 * not compile until it has a test here.
 */
const PODE: Record<Exclude<QuemPode, 'quemCuida'>, (ator: Ator) => boolean> = {
  quemCriaGrupos: podeCriarGrupo,
  quemAtende: abreOEscritorio,
}

/** Tudo o que as telas pedem ao número do escritório. */
export default funcao({
  entrada: z.looseObject({ orgId: umAmbiente, acao: z.enum(Object.keys(ACOES) as [keyof AcoesDoConector]) }),
  // Either right is enough at this gate; `executar` narrows it per action. Someone who can create
  // groups but not open the office passes here and is still refused `responder`.
  quem: ator => abreOEscritorio(ator) || podeCriarGrupo(ator),
  // `entrada` is a loose object so that the action's own fields survive into `resto`; a stripping
  // schema would leave nothing for `pede` to read.
  async executar({ orgId, acao, ...resto }, contexto): Promise<object> {
    const { ator, banco } = contexto
    exigirAmbiente(ator, orgId)
    // The compiler cannot link the schema and handler of a key known only at run time, hence the
    // cast. They match because both come from the same entry.
    const { quem, pede, fazer } = ACOES[acao] as unknown as Acao<never>
    // This must finish before `cuida` reads `wa_qr_gestores`.
    await garantirGestores(banco, orgId)
    if (quem === 'quemCuida' && !(await cuida(contexto, acao))) {
      const motivo = 'Só quem está na lista de responsáveis mexe nesta conexão.'
      // The refusal is recorded in a transaction that ends before the throw; throwing inside it
      // would undo the record.
      await banco.transacao(async t => anotarNoHistorico(t, orgId, ator, { acao, resultado: 'recusado', motivo }))
      throw recusa(motivo)
    }
    if (quem !== 'quemCuida' && !PODE[quem](ator))
      throw new ErroDaNuvem('permission-denied', 'Seu acesso não permite isto no número do escritório.')
    // Parsing waits until the rights are settled, so someone without access gets the refusal and
    // not a format error.
    const { data, error } = pede.safeParse(resto)
    // The message carries the path of the first problem: a wrong `tipo` in `comecar` reads as
    // `pessoa.tipo`.
    if (error)
      throw new ErroDaNuvem('invalid-argument', `O pedido veio fora do formato (${error.issues[0]?.path.join('.')}).`)
    return fazer(data, contexto)
  },
})
