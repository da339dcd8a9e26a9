import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { gravarDias } from '@/afastamentos/ausencias/gravarLancamento'
import { diasDoLancamento, LANCAMENTO_EM_BRANCO } from '@/afastamentos/ausencias/lancamento'
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { conferenciaDaCobertura, type VidaDaPessoa } from '@/escalas/agenda/cobrir/conferenciaDaCobertura'
import { gravarCobertura } from '@/escalas/agenda/cobrir/gravarCobertura'
import type { FeriadosDoAmbiente } from '@/escalas/agenda/feriadosDosPostos'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { minutosDoHorario } from '@/escalas/jornada/escala'
import { jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { gravarLotacao } from '@/escalas/lotar/gravarLotacao'
import { salvarEdicao } from '@/escalas/lotar/salvarEdicao'
import type { Lotacao, MotivoDaCobertura, Posto, Turno } from '@/escalas/tipos'
import { gravarTroca } from '@/escalas/trocar/gravarTroca'
import { validarTroca } from '@/escalas/trocar/validarTroca'
import { expedientesDosPostos } from '@/escalas/valendo/expedientes'
import { batidasDoDia, correcoesDoDia, horariosDasBatidas } from '@/ponto/corrigir/correcaoDoDia'
import { gravarCorrecoes } from '@/ponto/corrigir/gravarCorrecoes'
import { excecoesJornada, pessoaDasExcecoes } from '@/ponto/frequencia/excecoes'
import { lerPontoDeTodos } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import type { Ponto } from '@/ponto/tipos'
import type { Vida } from './paraTestes'

/* O que todo escritório faz com a escala e com o ponto, pelas telas, com o que elas dizem e propõem. */

type Casa = Vida['casa']

export const daPessoa = <T>({ banco, raiz }: Casa, colecao: string, id: string) =>
  banco.buscar<T & { id: string }>(`${raiz}/${colecao}`, { filtros: [['funcionarioId', '==', id]] })

export const lerFicha = async ({ banco, raiz }: Casa, id: string): Promise<Funcionario> => ({
  ...(await banco.ler<Funcionario>(`${raiz}/funcionarios/${id}`))!,
  id,
})

/** Tudo o que a agenda lê de uma pessoa antes de a pôr num dia. */
export async function lerVida(casa: Casa, id: string): Promise<VidaDaPessoa> {
  const { banco, raiz, ler } = casa
  return {
    pessoa: await lerFicha(casa, id),
    escalas: await daPessoa<Lotacao>(casa, 'escalas', id),
    turnos: await daPessoa<Turno>(casa, 'turnos', id),
    ferias: await daPessoa<Ferias>(casa, 'ferias', id),
    ocorrencias: await daPessoa<Ausencia>(casa, 'ocorrencias', id),
    expedientes: expedientesDosPostos({
      postos: await ler<Posto>('postos'),
      config: await banco.ler<NonNullable<FeriadosDoAmbiente>>(`${raiz}/config/dp`),
    }),
  }
}

interface Lugar {
  postoId: string
  dias: readonly Dia[]
  entrada: string
  saida: string
}

/** "Cobrir", na Agenda da Escala. Falso se a tela não deixa que esta pessoa lá vá. */
export async function cobrir(
  casa: Casa,
  quem: string,
  { postoId, dias, entrada, saida }: Lugar,
  { noLugarDe = '', motivo }: { noLugarDe?: string; motivo: MotivoDaCobertura },
): Promise<boolean> {
  const vida = await lerVida(casa, quem)
  const nomeDoPosto = (id?: string | null) => id ?? ''
  const alvo = { postoId, dias, horario: `${entrada}–${saida}`, hoje: hoje(), nomeDoPosto }
  const { veredicto, descansos } = conferenciaDaCobertura([vida], alvo)
  if (veredicto.bloqueios.length) return false
  const cobre = { funcionarioId: noLugarDe, nome: noLugarDe, motivo }
  const { previstos = [] } = (await casa.ler<Posto>('postos')).find(({ id }) => id === postoId)!
  // A da linha em que se toca.
  const funcao = previstos.find(({ horaInicio }) => horaInicio === entrada)?.funcao ?? ''
  const comum = { escolhidos: [vida], alvo, funcao, comoDiaria: false, descansos, reforcos: [] }
  await gravarCobertura({ ...comum, cobre, vagaVistaEm: agoraEmISO() }, async () => true)
  await casa.servidor.gatilhos.esperar()
  return true
}

/** Dois do mesmo posto trocam um plantão pelo outro. Falso se a tela não os deixa. */
export async function trocarPlantao(casa: Casa, [idDeA, idDeB]: [string, string], [aDia, bDia]: [Dia, Dia]) {
  const [a, b] = [await lerVida(casa, idDeA), await lerVida(casa, idDeB)]
  const dias = { tipo: 'permuta' as const, aDia, bDia, motivo: 'Aniversário da filha dele' }
  const pedido = { ...dias, a: a.escalas[0]!, b: b.escalas[0]! }
  const entorno = { a: { ...a, ficha: a.pessoa }, b: { ...b, ficha: b.pessoa }, hojeISO: hoje() }
  const conferida = validarTroca(pedido, entorno)
  if (!conferida.podeGravar) return false
  const regras = conferida.avisos.map(({ regra }) => regra)
  await gravarTroca(pedido, conferida, regras.length ? { motivo: 'Combinaram entre eles', regras } : null)
  return true
}

/** "Trocar só o dia", na escala da pessoa. */
export async function trocarSoODia(casa: Casa, id: string, { trabalha, folga }: { trabalha: Dia; folga: Dia }) {
  const [lotacao] = await daPessoa<Lotacao>(casa, 'escalas', id)
  const novos = [
    { data: trabalha, trabalha: true },
    { data: folga, trabalha: false },
  ]
  const diasAjustados = [...(lotacao!.diasAjustados ?? []), ...novos].sort((a, b) => (a.data < b.data ? -1 : 1))
  await gravarLotacao(lotacao!.id, { diasAjustados })
}

/** As exceções do ponto, como as lista a auditoria. */
export async function lerExcecoes({ banco, ler }: Casa, de: Dia, ate: Dia) {
  const { pontos } = await lerPontoDeTodos(banco, AMBIENTE_DE_TESTE, { de, ate: somarDias(ate, 1) })
  const escalas = await ler<Lotacao>('escalas')
  const pessoas = (await ler<Funcionario>('funcionarios')).map(ficha =>
    pessoaDasExcecoes(
      ficha,
      escalas.find(({ funcionarioId }) => funcionarioId === ficha.id),
      undefined,
    ),
  )
  return excecoesJornada({ pontos, pessoas, de, ate, hoje: hoje() })
}

/** "Dia sem saída": digita a da escala desse dia, que é o que se costuma saber. */
export async function digitarASaida(casa: Casa, id: string, dia: Dia) {
  const [batidas, [escala]] = [await daPessoa<Ponto>(casa, 'pontos', id), await daPessoa<Lotacao>(casa, 'escalas', id)]
  const horarios = horariosDasBatidas(batidasDoDia(batidas, dia, escala!))
  const { horaEntrada = '', horaSaida = '' } = jornadaNaData(escala!, dia)
  // Quem entrou quando devia sair está a fazer o plantão contrário.
  const trocou = Math.abs(minutosDoHorario(horarios.entrada)! - minutosDoHorario(horaSaida)!) < 60
  horarios.saida = trocou ? horaEntrada : horaSaida
  const correcoes = correcoesDoDia(batidas, dia, horarios, escala!)
  if (typeof correcoes === 'string') throw new Error(`${id}: ${correcoes}`)
  await gravarCorrecoes({ id, nome: id }, correcoes, 'Marta', { dia, batidas })
  await casa.servidor.gatilhos.esperar()
}

/** "Alterar", na escala de alguém. */
export async function alterarEscala(
  casa: Casa,
  id: string,
  mudanca: Omit<Parameters<typeof salvarEdicao>[0]['form'], 'diasAjustados'>,
  aPartirDe: Dia,
) {
  const [aberta] = await daPessoa<Lotacao>(casa, 'escalas', id)
  const [postos, pessoa] = [await casa.ler<Posto>('postos'), await lerFicha(casa, id)]
  const cadastros = { postoDe: (qual?: string | null) => postos.find(um => um.id === qual), pessoaDe: () => pessoa }
  const form = { ...mudanca, diasAjustados: aberta!.diasAjustados ?? [] }
  return salvarEdicao({ aberta: aberta!, form, aPartirDe, hoje: hoje(), cadastros })
}

export function lancarAusencia(funcionarioId: string, motivo: 'falta' | 'atestado', de: Dia, ate = de) {
  const form = { ...LANCAMENTO_EM_BRANCO, motivo, de, ate }
  return gravarDias(diasDoLancamento(form, { funcionarioId, grupoId: `${funcionarioId}-${de}` }))
}

interface TurnoBatido {
  funcionarioId: string
  postoId: string
  dia: Dia
  /** O instante de cada batida. */
  marcas: Record<string, number>
}

/** As de quase todos os dias chegam às dezenas de milhares, e os gatilhos não teriam o que fazer com elas. */
export async function baterPonto({ banco, raiz }: Casa, turnos: readonly TurnoBatido[]) {
  const semGatilhos = banco.semGatilhos()
  const lote = semGatilhos.lote()
  for (const { funcionarioId, postoId, dia, marcas } of turnos)
    for (const [tipo, ms] of Object.entries(marcas)) {
      const batida = { funcionarioId, postoId, tipo, data: new Date(ms).toISOString(), metodo: 'facial' }
      lote.gravar(`${raiz}/pontos/${funcionarioId}-${dia}-${tipo.replace(' ', '')}`, batida)
    }
  await semGatilhos.escrever(lote)
}
