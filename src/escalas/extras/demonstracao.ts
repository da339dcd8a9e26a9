/*
 * Builds the demonstration's price table, some past reinforcement shifts at one post, and the
 * extras that follow from those shifts and from the agenda's own. The extras come out of
 * extraDoTurno rather than being written by hand, so they obey the same rules as real ones. Each
 * then may be marked as sent or taken back, depending on its group. Days are counted back from
 * hoje, and the people, posts, schedules and shifts are read from the acervo, which has to hold
 * them already.
 */
import type { Ferias } from '@/afastamentos/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer, tipoDeVinculo } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { instanteDoDia } from '@/data/calendario/fuso'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { idDoTurno } from '../agenda/turno'
import type { Extra, Lotacao, Posto, Turno, ValorDoExtraNaTabela } from '../tipos'
import { marcarComoEnviado } from './extra'
import { extraDoTurno, podeSerDiaria } from './extraDoTurno'
import { chaveDoValorDoExtra } from './valorDoExtra'

const POSTO_DOS_REFORCOS = 'Portão Norte'
const FINANCEIRO = { uid: 'demonstracao', nome: 'Contas a Pagar' }
const DIAS_ATE_O_ENVIO = 7

/**
 * Amounts are in centavos: 22_000 is R$ 220,00. The id is made from post and function, so the
 * general Vigilante line and the post's own one don't overwrite each other.
 */
const linha = (funcao: string, valorCentavos: number, postoId: string | null = null): ValorDoExtraNaTabela => ({
  id: chaveDoValorDoExtra(postoId, funcao),
  funcao,
  postoId,
  valorCentavos,
  ativo: true,
  por: FINANCEIRO.nome,
})

/**
 * Vigilante is priced twice so that the post's 25_000 wins over the general 22_000 for the
 * reinforcements. The Jardineiro line is inactive, and an inactive line gives no price.
 */
const tabelaCom = (postoId: string): ValorDoExtraNaTabela[] => [
  linha('Vigilante', 22_000),
  linha('Vigilante', 25_000, postoId),
  linha('Bombeiro Civil', 20_000),
  linha('Porteiro', 16_000),
  linha('Auxiliar de Serviços Gerais (ASG)', 13_000),
  linha('Recepcionista', 15_000),
  { ...linha('Jardineiro', 14_000), ativo: false },
]

/** Uns dias de obra no cliente, antes dos que a agenda mostra, com um pouco de tudo o que acontece a uma diária. */
function reforcosDaObra(hoje: Dia, posto: Posto, acervo: Acervo) {
  const pessoas = acervo<Funcionario>('funcionarios')
  // With a single freelancer, outro is the same person as um. The days still differ, 20 and 18
  // against 17 and 19, so the shift ids don't clash.
  const [um, outro = um] = pessoas.filter(ehFreelancer)
  const comFerias = new Set(acervo<Ferias>('ferias').map(({ funcionarioId }) => funcionarioId))
  const [titular, colega] = acervo<Lotacao>('escalas')
    .filter(({ status, horaEntrada }) => status === 'Ativo' && horaEntrada === '07:00')
    .map(({ funcionarioId }) => pessoas.find(({ id }) => id === funcionarioId)!)
    .filter(({ id, cargo }) => cargo === 'Vigilante' && !comFerias.has(id))
  const reforco = (quem: Funcionario, haDias: number, mudanca?: Partial<Turno>): Turno => {
    const data = somarDias(hoje, -haDias)
    return {
      id: idDoTurno(posto.id, data, quem.id),
      postoId: posto.id,
      data,
      horario: '19:00–07:00',
      funcionarioId: quem.id,
      funcionarioNome: quem.nome,
      funcao: 'Vigilante',
      vinculo: tipoDeVinculo(quem),
      origem: 'avulso',
      estado: 'confirmado',
      cobre: { motivo: 'vaga' },
      publicadoPor: 'Supervisão de Operações',
      ...mudanca,
    }
  }
  // avisoClt makes a one-off shift count as a diária even for an employee. Brigadista has no line
  // in the table, so that extra ends as sem_valor.
  return {
    pagos: [reforco(um!, 20), reforco(colega!, 17)],
    emAberto: [reforco(titular!, 16, { avisoClt: true }), reforco(outro!, 17, { funcao: 'Brigadista' })],
    tiradoDepoisDePago: reforco(um!, 18),
    tirado: reforco(outro!, 19),
  }
}

function gerar(hoje: Dia, acervo: Acervo) {
  const postos = mapaPorId(acervo<Posto>('postos'))
  const pessoas = mapaPorId(acervo<Funcionario>('funcionarios'))
  const posto = [...postos.values()].find(({ nome }) => nome === POSTO_DOS_REFORCOS)!
  const tabela = tabelaCom(posto.id)
  const escalas = acervo<Lotacao>('escalas')

  // extraDoTurno gives null for a shift that isn't paid as a diária, and the empty list lets
  // flatMap drop it. The extra takes the shift's own id.
  function lancar(turno: Turno): Extra[] {
    const pessoa = pessoas.get(turno.funcionarioId)
    const novo = extraDoTurno({ turno, extra: null, pessoa, posto: postos.get(turno.postoId), escalas, tabela })
    return novo ? [{ ...novo, id: turno.id } as Extra] : []
  }
  // The comparison is strict: if hoje is day 30, a shift of day 22 reaches 29 and is sent, stamped
  // on day 25, while one of day 23 reaches 30 and stays a_pagar.
  const enviar = (extra: Extra): Extra =>
    extra.status === 'a_pagar' && somarDias(extra.data, DIAS_ATE_O_ENVIO) < hoje
      ? { ...extra, ...marcarComoEnviado(FINANCEIRO, new Date(instanteDoDia(somarDias(extra.data, 3), 10 * 60))) }
      : extra
  // A null shift means it left the schedule. A sent extra gains only the warning and keeps status
  // and value; another one is cancelled.
  const tirar = (extra: Extra): Extra => ({ ...extra, ...extraDoTurno({ turno: null, extra, escalas, tabela }) })

  const { pagos, emAberto, tiradoDepoisDePago, tirado } = reforcosDaObra(hoje, posto, acervo)
  const daAgenda = acervo<Turno>('turnos').filter(podeSerDiaria)
  // emAberto skips enviar, or its 16 and 17 day old extras could be sent too. For the shift
  // removed after payment, enviar must run before tirar: a cancelled extra is no longer a_pagar
  // and would never be sent.
  const extras = [
    ...[...daAgenda, ...pagos].flatMap(lancar).map(enviar),
    ...emAberto.flatMap(lancar),
    ...lancar(tiradoDepoisDePago).map(enviar).map(tirar),
    ...lancar(tirado).map(tirar),
  ]
  // The two removed shifts are left out of turnos on purpose; only their extras remain to tell
  // what happened.
  return [
    ...tabela.map(valor => documento('extras_tabela', valor)),
    ...[...pagos, ...emAberto].map(turno => documento('turnos', turno)),
    ...extras.map(extra => documento('extras', extra)),
  ]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['escalas/agenda'], gerar }
