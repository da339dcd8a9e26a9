/*
 * Builds sample data for the client's team screens: people on duty at that client's posts, each
 * with a trail and, while the shift lasts, a current position. gerar finds the client among
 * documents already in the acervo, works out who served there in the last 30 hours, and has
 * rastroDoServico draw a trail for each service. It reads posts, shifts, absences and checklists
 * produced by other parts, which is why the parts in depoisDe have to come first.
 */
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import type { ModeloChecklist } from '@/campo/checklists/checklistMotor'
import type { PontoDoRastro } from '@/comunicacao/posicao/compartilhar'
import type { Dia } from '@/data/calendario/dias'
import { diaNoFuso, fimDoDiaNoFuso } from '@/data/calendario/fuso'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import type { CercaDoPosto, Lotacao, Posto, Turno } from '@/escalas/tipos'
import { type ServicoNoPosto, servicosNosPostos } from '@/escalas/valendo/servicosNosPostos'
import type { PerfilDeUsuario } from '@/sessao/tipos'

const HORAS = 30
const PESSOAS = 6
const MINUTO = 60_000
/**
 * One reading per five minutes makes 24 readings in two hours, the length of the cycle in
 * rastroDoServico.
 */
const ENTRE_PONTOS = 5 * MINUTO
/** Em graus: uns cem metros. */
const VOLTA = 0.0009

type Conta = PerfilDeUsuario & { id: string }

/** Fica no posto, e a cada duas horas dá uma volta por perto. */
function rastroDoServico(
  { uid, nome, funcionarioId }: Pick<Conta, 'uid' | 'nome' | 'funcionarioId'>,
  { lat, lng }: CercaDoPosto,
  { deMs, ateMs }: ServicoNoPosto,
  agora: number,
): (PontoDoRastro & { id: string })[] {
  const sorteio = criarSorteio(`posto ${uid}`)
  const pontos: (PontoDoRastro & { id: string })[] = []
  // Readings stop at the end of the shift or at agora, whichever comes first, so nobody has a
  // position in the future.
  for (let ms = deMs + MINUTO; ms < Math.min(ateMs, agora); ms += ENTRE_PONTOS) {
    // Counts readings inside a two-hour cycle, from 0 to 23. For example, 121 minutes into the
    // service gives floor(121 / 5) = 24, which wraps to 0 and starts a new walk.
    const passo = Math.floor((ms - deMs) / ENTRE_PONTOS) % 24
    // Six steps of 60 degrees close a circle. Since latitude uses the sine and longitude 1 minus
    // the cosine, step 0 falls on the post itself; at step 3 the person is farthest, 2 × 0.0009
    // degrees of longitude away.
    const angulo = (passo / 6) * 2 * Math.PI
    // From step 6 on the radius is zero: for the remaining 18 readings, 90 minutes, just the small
    // random jitter moves the point.
    const longe = passo < 6 ? VOLTA : 0
    const em = new Date(ms).toISOString()
    pontos.push({
      id: `${uid}_${ms}`,
      uid,
      nome,
      funcionarioId,
      lat: Number((lat + Math.sin(angulo) * longe + sorteio.inteiro(-4, 4) / 1e5).toFixed(6)),
      lng: Number((lng + (1 - Math.cos(angulo)) * longe + sorteio.inteiro(-4, 4) / 1e5).toFixed(6)),
      em,
      precisaoM: sorteio.inteiro(5, 18),
      dia: diaNoFuso(em),
    })
  }
  return pontos
}

function gerar(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  const cliente = acervo<Cliente>('clientes').find(({ nome }) => nome.startsWith(QUEM_ENTRA.cliente.nome))
  // Without the client there is nothing to attach a team to, so no document comes out.
  if (!cliente) return []
  // When hoje is already past, the clock stops at the end of that day.
  const agora = Math.min(Date.now(), fimDoDiaNoFuso(hoje)!)
  // Posts without geo are left out here, which is what lets the trail below take geo as present.
  const postos = acervo<Posto>('postos').filter(({ clienteId, geo }) => clienteId === cliente.id && geo)
  const daqui = new Set(postos.map(({ id }) => id))
  const servicos = servicosNosPostos(
    {
      postos,
      lotacoes: acervo<Lotacao>('escalas').filter(({ postoId }) => daqui.has(postoId)),
      turnos: acervo<Turno>('turnos'),
      funcionarios: acervo<Funcionario>('funcionarios'),
      ocorrencias: acervo<Ocorrencia>('ocorrencias'),
      ferias: acervo<Ferias>('ferias'),
      config: acervo<{ id: string } & NonNullable<FeriadosDoAmbiente>>('config').find(({ id }) => id === 'dp'),
    },
    { deMs: agora - HORAS * 60 * MINUTO, ateMs: agora },
  )
  // Quem entra na demonstração já tem o seu lugar no mapa.
  const queEntram = new Set<string | undefined>(
    Object.values(QUEM_ENTRA).map(quem => ('funcionarioId' in quem ? quem.funcionarioId : undefined)),
  )
  // A service that ends after agora is still running; the others in the window are shifts already
  // over.
  const deServico = servicos.filter(({ ateMs }) => ateMs > agora).map(({ funcionarioId }) => funcionarioId)
  // Those on duty go first, so the cut at six people drops finished shifts before running ones.
  // The Set keeps the first appearance, so someone with two services counts once.
  const pessoas = [...new Set([...deServico, ...servicos.map(({ funcionarioId }) => funcionarioId)])]
    .filter(id => !queEntram.has(id))
    .slice(0, PESSOAS)
  const contas = acervo<Conta>('usuarios')

  const equipe = pessoas.flatMap((funcionarioId, i) => {
    const seus = servicos.filter(servico => servico.funcionarioId === funcionarioId)
    const { nome } = seus[0]!
    // An existing account keeps its id; otherwise the id is derived from funcionarioId, so it is
    // the same on each run.
    const uid = contas.find(conta => conta.funcionarioId === funcionarioId)?.id ?? `exemplo-posto-${funcionarioId}`
    const conta: Conta = { id: uid, uid, nome, role: 'Colaborador', ativo: true, funcionarioId }
    // O último sinal de alguns é de há um pouco.
    const rastro = seus.flatMap(servico => {
      const { geo } = postos.find(({ id }) => id === servico.postoId)!
      // Trails are cut 0, 6 or 12 minutes before agora, by position in the list: the second person
      // stops 6 minutes earlier, the fourth is back to 0.
      return rastroDoServico(conta, geo!, servico, agora - (i % 3) * 6 * MINUTO)
    })
    const ultimo = rastro.at(-1)
    // A service that began less than a minute before its cut-off yields no reading, and then the
    // person gets no account either.
    if (!ultimo) return []
    // The current position is the last reading of the trail without its dia.
    const { dia: _, ...onde } = ultimo
    return [
      documento('usuarios', conta),
      // Quem já saiu do turno não é alguém sem sinal.
      ...(deServico.includes(funcionarioId)
        ? [documento('equipe_localizacoes', { ...onde, id: uid, role: 'Colaborador' })]
        : []),
      ...rastro.map(ponto => documento('equipe_rastro', ponto)),
    ]
  })
  // The first checklist of one of these posts that is not meant for visits is marked to be sent to
  // the client; if none exists, nothing is added.
  const combinado = acervo<ModeloChecklist>('checklists').find(
    ({ postoId, paraVisita }) => !paraVisita && daqui.has(postoId ?? ''),
  )
  return [
    ...equipe,
    // Quem contrata os postos contrata também noites: é o mesmo CNPJ.
    documento('eventos_clientes', { id: 'contratante-1', cnpj: cliente.cnpj }),
    ...(combinado ? [documento('checklists', { id: combinado.id, enviarAoCliente: true })] : []),
  ]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: [
    'cadastro',
    'escalas/agenda',
    'escalas/postos',
    'afastamentos/ausencias',
    'campo/checklists',
    'eventos',
    'rondas/equipe',
    'rondas/escolta',
  ],
  gerar,
}
