/*
 * Generates the example staff: people, their postings, holidays and absences. The posts' expected
 * lines and a fixed office list become an ordered list of vacancies, and the position in it gives
 * each person an id, which in turn creates that person's generator. Names are drawn for everybody
 * first, then each record is completed with the same generator, followed by posting and holidays.
 * Absences and expiring documents come last, because they choose among people already built.
 */
import { diaProtegidoPeloArt134 } from '@/afastamentos/ferias/lancamento'
import type { Ferias } from '@/afastamentos/tipos'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Dia, diaDaSemana, diasEntre, somarDias, somarMeses } from '@/data/calendario/dias'
import { type Calendario, calendarioDoMes } from '@/data/calendario/feriados'
import { bairroDeExemplo, cepDeExemplo, ruaDeExemplo } from '@/data/demonstracao/lugares'
import { familiaDeExemplo, prenome, type Sexo } from '@/data/demonstracao/nomes'
import { cnpjDeExemplo, cpfDeExemplo, pisDeExemplo, telefoneDeExemplo } from '@/data/demonstracao/numeros'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { criarSorteio, type Sorteio } from '@/data/demonstracao/sorteio'
import { palavras } from '@/data/texto/basico'
import type { LinhaPrevista, Lotacao, Posto } from '@/escalas/tipos'
import type { JornadaDoContrato } from '../contrato/tipos'
import type { EsocialDaFicha, Funcionario, SituacaoDaFicha } from '../tipos'
import { ehAprendiz } from '../vinculo'
import { type Ausencia, porAusentes } from './ausentes'
import { CARGOS, PRACA, SERVICOS, VIGILANCIA } from './empresas'
import { primeirosDaLista, quemSeMostra } from './primeiros'

/**
 * The leavers make up the difference to this number, so it includes people no longer employed.
 */
const TOTAL_DE_PESSOAS = 300

interface Vaga {
  cargo: string
  setor: string
  posto?: Posto
  linha?: LinhaPrevista
  /** Posição na linha: dá a cada um o seu dia do ciclo e a sua folga. */
  ordem: number
  vinculo?: string
  saiu?: true
}

/**
 * `ordem` restarts at 0 on each call, so it counts within one line and not across the staff.
 */
const repetir = (vezes: number, vaga: Omit<Vaga, 'ordem'>): Vaga[] =>
  Array.from({ length: vezes }, (_, ordem) => ({ ...vaga, ordem }))

const ESCRITORIO: readonly [setor: string, cargo: string, quantos: number][] = [
  ['BASE ADM', 'Assistente Administrativo', 4],
  ['BASE ADM', 'Recepcionista', 1],
  ['DEPARTAMENTO PESSOAL', 'Assistente Administrativo', 4],
  ['DEPARTAMENTO PESSOAL', 'Coordenador', 1],
  ['FINANCEIRO', 'Assistente Administrativo', 3],
  ['FINANCEIRO', 'Coordenador', 1],
  ['COMERCIAL', 'Assistente Administrativo', 2],
  ['ALMOXARIFADO', 'Assistente Administrativo', 2],
  ['OPERAÇÕES', 'Coordenador', 2],
  ['OPERAÇÕES', 'Supervisor', 5],
  ['RESERVA TÉCNICA', 'Vigilante', 5],
  ['RESERVA TÉCNICA', 'Auxiliar de Serviços Gerais (ASG)', 4],
]

/**
 * Cargos handed out in turn to the leavers; a cargo written twice comes up twice in each round of
 * five.
 */
const QUEM_SAI = ['Vigilante', 'Auxiliar de Serviços Gerais (ASG)', 'Porteiro', 'Vigilante', 'Controlador de Acesso']
/**
 * Unfolds to a round of six: Vigilante, ASG, Bombeiro Civil, Vigilante, ASG, Recepcionista. The 16
 * freelancers thus split into 6, 5, 3 and 2 of these cargos.
 */
const QUEM_FAZ_DIARIA = ['Bombeiro Civil', 'Recepcionista'].flatMap(cargo => [
  'Vigilante',
  'Auxiliar de Serviços Gerais (ASG)',
  cargo,
])

/**
 * The order of the blocks matters, since ids come from positions. The office takes the first 34
 * places and the apprentices the next 4, which makes 'pessoa-027' a Vigilante of the RESERVA
 * TÉCNICA. Inserting a row earlier would shift the ids after it and hand the fixed exceptions
 * below to other people.
 */
function vagasDoQuadro(postos: readonly Posto[]): Vaga[] {
  const vagas: Vaga[] = [
    ...ESCRITORIO.flatMap(([setor, cargo, quantos]) => repetir(quantos, { setor, cargo })),
    ...repetir(4, { setor: 'BASE ADM', cargo: 'Assistente Administrativo', vinculo: 'Jovem Aprendiz' }),
    ...postos.flatMap(posto =>
      (posto.previstos ?? []).flatMap(linha =>
        repetir(linha.quantidade, { cargo: linha.funcao, setor: posto.nome, posto, linha }),
      ),
    ),
    ...repetir(16, { setor: '', cargo: '', vinculo: 'Freelancer' }).map((vaga, i) => ({
      ...vaga,
      cargo: QUEM_FAZ_DIARIA[i % QUEM_FAZ_DIARIA.length]!,
    })),
  ]
  // Office, apprentices and freelancers take 54 places, so posts asking for 200 people leave 46
  // leavers. If the vacancies already exceed the total, the negative length gives an empty list
  // and the staff simply grows beyond 300.
  const saidas = repetir(TOTAL_DE_PESSOAS - vagas.length, { setor: '', cargo: '', saiu: true })
  return [...vagas, ...saidas.map((vaga, i) => ({ ...vaga, cargo: QUEM_SAI[i % QUEM_SAI.length]! }))]
}

const JORNADAS: Record<string, JornadaDoContrato> = {
  '12x36': { tpJornada: '2', qtdHrsSem: 42, tmpParc: '0', dscJorn: '12 horas de trabalho por 36 de descanso' },
  '6x1': { tpJornada: '4', qtdHrsSem: 44, tmpParc: '0', dscJorn: 'Segunda a sábado, folga aos domingos' },
  '5x2': { tpJornada: '4', qtdHrsSem: 44, tmpParc: '0', dscJorn: 'Segunda a sexta, 8h48 por dia' },
}

/**
 * Without a line the person works office hours: 08:00 to 17:48 less one hour of break is 8h48,
 * which over five days makes the 44 weekly hours. A line with a shift pattern absent from
 * `JORNADAS` throws here. Night work is recognised by one sign, a shift ending at exactly '07:00'.
 */
const jornadaDoEsocial = (linha: LinhaPrevista | undefined): JornadaDoContrato => {
  const jornada = JORNADAS[linha?.escala ?? '5x2']!
  const horario = linha ? `, das ${linha.horaInicio} às ${linha.horaFim}` : ', das 08:00 às 17:48'
  return { ...jornada, dscJorn: `${jornada.dscJorn}${horario}`, horNoturno: (linha?.horaFim ?? '') === '07:00' }
}

const BANCOS = ['001', '033', '077', '104', '237', '260', '341']
/**
 * Computed once on load from a fixed text, so the apprentices all share one school.
 */
const ESCOLA_DOS_APRENDIZES = cnpjDeExemplo(criarSorteio('escola dos aprendizes'))
/**
 * Repeated entries are weights: they raise the chance of that value being drawn.
 */
const ESTADOS_CIVIS = ['Solteiro(a)', 'Solteiro(a)', 'Casado(a)', 'Casado(a)', 'União estável', 'Divorciado(a)']
const CARGOS_DE_MULHERES = new Set(['Auxiliar de Serviços Gerais (ASG)', 'Recepcionista', 'Assistente Administrativo'])

/** Alguns vencem nos meses seguintes; o que vence dentro de um mês é pouco, e está em `A_RENOVAR`. */
function validade(sorteio: Sorteio, hoje: Dia, prazo: number): Dia {
  // About 13 in 100 draw from the short range. The lower bound of 35 days keeps these dates clear
  // of the deadlines in `A_RENOVAR`, the furthest of which is 27 days away.
  const ate = sorteio.inteiro(1, 100) <= 13 ? 120 : prazo
  return somarDias(hoje, sorteio.inteiro(35, ate))
}

const documentosDoVigilante = (sorteio: Sorteio, hoje: Dia): Partial<Funcionario> => ({
  cnvNumero: sorteio.digitos(8),
  registroDpf: sorteio.digitos(7),
  cnvValidade: validade(sorteio, hoje, 1780),
  reciclagemValidade: validade(sorteio, hoje, 700),
  cursoEscoltaValidade: sorteio.chance(0.1) ? somarDias(hoje, sorteio.inteiro(35, 600)) : undefined,
})

/**
 * The chances are cumulative, so the rows stand for 6%, 24%, 50% and 20%. They must remain in
 * ascending order and end in 1, or some draws would find no row. The first band ends below 91 days
 * and the second starts there, which is the limit `situacaoDeExemplo` uses for the trial period.
 */
const CONTRATOS: readonly [chance: number, deDias: number, ateDias: number][] = [
  [0.06, 2, 88],
  [0.3, 91, 360],
  [0.8, 366, 1500],
  [1, 1500, 2700],
]

/** O contrato de aprendizagem dura até dois anos. */
const DIAS_DE_UM_APRENDIZ = 600

function diasDeCasa(sorteio: Sorteio, vaga: Vaga): number {
  const ponto = sorteio.inteiro(1, 100) / 100
  const [, de, ate] = CONTRATOS.find(([chance]) => ponto <= chance)!
  const dias = sorteio.inteiro(de, ate)
  // The remainder folds long service into 0 to 599 days: 1500 becomes 300. This keeps apprentices
  // under the two years that the test demands.
  return ehAprendiz(vaga) ? dias % DIAS_DE_UM_APRENDIZ : dias
}

type Situacao = Pick<Funcionario, 'status' | 'desligamentoEm' | 'admissao'>

/** A um mês do fim do prazo para lhe conceder férias, ninguém as marcou. */
const COM_FERIAS_NO_LIMITE = 'pessoa-027'

/** Quem entra no portal tem o que ver: mais de um ano de papéis, férias gozadas e outras marcadas. */
const DIAS_DE_CASA: Record<string, number> = { [QUEM_ENTRA.portal.funcionarioId]: 770, [COM_FERIAS_NO_LIMITE]: 700 }

/**
 * Decides status, admission and departure together, so that they agree with one another. Leavers
 * are settled first; for the rest, the length of service is drawn and may then be replaced.
 */
function situacaoDeExemplo({ id, sorteio, semExcecao }: Identidade, hoje: Dia, vaga: Vaga): Situacao {
  const { saiu, posto } = vaga
  if (saiu) {
    // The departure is drawn first and the admission counted back from it, by 40 days or more, so
    // the two can't be inverted.
    const desligamentoEm = somarDias(hoje, -sorteio.inteiro(3, 400))
    return { status: 'Desligado', desligamentoEm, admissao: somarDias(desligamentoEm, -sorteio.inteiro(40, 1500)) }
  }
  const sorteados = diasDeCasa(sorteio, vaga)
  const emExperiencia = sorteados < 91
  // A fixed length of service wins over the drawn one. Someone at the top of the lists who drew a
  // trial period gets 400 days more, 60 becoming 460, and so leaves it.
  const dias = DIAS_DE_CASA[id] ?? (semExcecao && emExperiencia ? sorteados + 400 : sorteados)
  const admissao = somarDias(hoje, -dias)
  // Thirteen months guarantee one completed acquisition period, without which being on holiday
  // today would have no basis.
  const veterano = somarMeses(admissao, 13) < hoje
  const caso = sorteio.inteiro(1, 100)
  // `caso` is drawn before this exit, so the number of draws, and with it the values drawn later,
  // doesn't depend on having a post.
  if (!posto || semExcecao) return { status: 'Ativo', admissao }
  if (caso <= 4 && veterano) return { status: 'Férias', admissao }
  // Still active, but with a departure already set 3 to 28 days ahead.
  if (caso === 11 || caso === 12)
    return { status: 'Ativo', admissao, desligamentoEm: somarDias(hoje, sorteio.inteiro(3, 28)) }
  return { status: 'Ativo', admissao }
}

/**
 * 18 × 365.25 = 6574.5, rounded up.
 */
const DIAS_ATE_OS_18 = 6575

/**
 * Limits the children's age so that the parent was at least 18 at birth: with 8900 days of life,
 * the oldest child has at most 2325.
 */
function filhosDeExemplo(sorteio: Sorteio, hoje: Dia, diasDeVida: number, sobrenome: string) {
  const maisVelho = Math.min(7200, diasDeVida - DIAS_ATE_OS_18)
  // Three of the six possible results, -2 to 0, end up as no children. The 400-day floor also
  // keeps the range of ages, which starts at 200, from being inverted.
  const quantos = maisVelho < 400 ? 0 : Math.max(0, sorteio.inteiro(-2, 3))
  return Array.from({ length: quantos }, () => ({
    nome: `${prenome(sorteio, sorteio.um(['M', 'F']))} ${sobrenome}`,
    tpDep: '03',
    dtNascto: somarDias(hoje, -sorteio.inteiro(200, maisVelho)),
    cpf: cpfDeExemplo(sorteio).replace(/\D/g, ''),
  }))
}

/** Sem os campos que ficaram sem valor: o banco não guarda "undefined". */
const semVazios = <T extends object>(ficha: T): T =>
  Object.fromEntries(Object.entries(ficha).filter(([, valor]) => valor !== undefined)) as T

/**
 * `sorteio` travels with the identity because it carries state: the name has already used its
 * first draws, and `fichaDeExemplo` continues from there. Creating it again would repeat those
 * draws.
 */
interface Identidade {
  id: string
  sorteio: Sorteio
  sexo: Sexo
  familia: ReturnType<typeof familiaDeExemplo>
  /** Está no alto das listas. */
  semExcecao: boolean
}

/** Os nomes vêm antes de tudo o resto, para se saber quem fica no alto das listas. */
function identidadesDeExemplo(vagas: readonly Vaga[], hoje: Dia): Identidade[] {
  const identidades = vagas.map(({ cargo }, i) => {
    const id = `pessoa-${String(i + 1).padStart(3, '0')}`
    // One generator per person, so an additional draw for one doesn't disturb the others.
    const sorteio = criarSorteio(id)
    const sexo: Sexo = sorteio.chance(CARGOS_DE_MULHERES.has(cargo) ? 0.75 : 0.15) ? 'F' : 'M'
    return { id, sorteio, sexo, familia: familiaDeExemplo(sorteio, sexo) }
  })
  // Leavers are dropped before choosing who is at the top. `vagas` and `identidades` share the
  // same index.
  const naEquipe = identidades.flatMap(({ id, familia: { nome } }, i) =>
    vagas[i]!.saiu ? [] : { id, nome, vinculo: vagas[i]!.vinculo },
  )
  const primeiros = primeirosDaLista(naEquipe, hoje)
  return identidades.map(identidade => ({ ...identidade, semExcecao: primeiros.has(identidade.id) }))
}

/**
 * Each draw advances the person's generator, so the order of the calls is part of the result: a
 * new draw in the middle changes the values after it.
 */
function fichaDeExemplo(i: number, hoje: Dia, vaga: Vaga, quem: Identidade): Funcionario {
  const { id, sorteio, sexo, familia } = quem
  const [primeiro, ...resto] = palavras(familia.nome)
  const lugar = bairroDeExemplo(sorteio)
  // Among the cargos, Vigilante alone belongs to the security company; the others go to the
  // services one. The number 1001 + i serves as registration and also keeps the e-mails of
  // namesakes apart.
  const identidade = {
    id,
    ...familia,
    matricula: String(1001 + i),
    cpf: cpfDeExemplo(sorteio),
    tel: telefoneDeExemplo(sorteio),
    email: `${primeiro}.${resto.at(-1)}${1001 + i}@example.com`,
    cargo: vaga.cargo,
    empresaId: vaga.cargo === 'Vigilante' ? VIGILANCIA : SERVICOS,
  } satisfies Funcionario
  const guarda = vaga.cargo === 'Vigilante' ? documentosDoVigilante(sorteio, hoje) : {}
  // Freelancers leave here without admission, salary or eSocial data. The missing admission is
  // what later exempts them from holidays.
  if (vaga.vinculo === 'Freelancer')
    return semVazios({
      ...identidade,
      ...guarda,
      vinculo: vaga.vinculo,
      status: 'Ativo',
      pontoDesde: somarDias(hoje, -sorteio.inteiro(10, 200)),
      observacoes: sorteio.um(['Prefere fins de semana.', 'Disponível à noite.', '']),
    })

  const situacao = situacaoDeExemplo(quem, hoje, vaga)
  const admissao = situacao.admissao!
  // The trial is 45 + 45 days counting the first: admitted on 1 March, the 90th day is 29 May, and
  // the person is still on trial that day.
  const emExperiencia = !vaga.vinculo && !vaga.saiu && somarDias(admissao, 89) >= hoje
  const aprendiz = ehAprendiz(vaga)
  // Ages in days must fit the length of service. The youngest apprentice with the longest service
  // started at 5900 - 599 = 5301 days, about 14 and a half years, above the minimum of 14.
  // Widening either range can break the test.
  const diasDeVida = aprendiz ? sorteio.inteiro(5900, 7900) : sorteio.inteiro(8900, 21_500)
  const filhos = filhosDeExemplo(sorteio, hoje, diasDeVida, familia.nome.split(' ').at(-1)!)
  const base = CARGOS.find(c => c.nome === vaga.cargo)?.salarioBaseCentavos ?? 0
  // Some 15% earn 2 to 12 steps of 2500 cents above the base, that is R$ 50 to R$ 300. Apprentices
  // have a fixed amount and skip these draws.
  const salario = aprendiz ? 91_080 : base + (sorteio.chance(0.15) ? sorteio.inteiro(2, 12) * 2500 : 0)
  const esocial: EsocialDaFicha = {
    sexo,
    racaCor: sorteio.um(['1', '2', '3', '3']),
    grauInstr: sorteio.um(['05', '07', '07', '07', '09']),
    paisNascto: '105',
    paisNac: '105',
    codMunicNascto: lugar.ibge,
    codMunicEndereco: lugar.ibge,
    dependentes: filhos,
    dtOpcFGTS: admissao,
    categoria: aprendiz ? '103' : '101',
    jornada: jornadaDoEsocial(vaga.linha),
    ...(aprendiz && {
      aprendiz: { indAprend: '1', fimDoContrato: somarMeses(admissao, 22), cnpjEntQual: ESCOLA_DOS_APRENDIZES },
    }),
  }
  return semVazios({
    ...identidade,
    ...guarda,
    ...situacao,
    rg: `${sorteio.digitos(2)}.${sorteio.digitos(3)}.${sorteio.digitos(3)}-${sorteio.digitos(1)}`,
    rgOrgao: 'DETRAN-RJ',
    pis: pisDeExemplo(sorteio),
    dataNasc: somarDias(hoje, -diasDeVida),
    estadoCivil: aprendiz ? 'Solteiro(a)' : sorteio.um(ESTADOS_CIVIS),
    cep: cepDeExemplo(sorteio, lugar.cep),
    logradouro: ruaDeExemplo(sorteio),
    numero: String(sorteio.inteiro(3, 1900)),
    complemento: sorteio.chance(0.3) ? `Casa ${sorteio.inteiro(1, 9)}` : '',
    bairro: lugar.bairro,
    cidade: lugar.cidade,
    uf: 'RJ',
    setor: vaga.setor,
    vinculo: vaga.vinculo ?? (emExperiencia ? 'CLT - Contrato Experiência' : 'CLT - Prazo Indeterminado'),
    experienciaDias: emExperiencia ? 45 : undefined,
    experienciaProrrogacaoDias: emExperiencia ? 45 : undefined,
    salarioCentavos: salario,
    pontoDesde: admissao,
    banco: sorteio.um(BANCOS),
    agencia: sorteio.digitos(4),
    conta: `${sorteio.digitos(6)}-${sorteio.digitos(1)}`,
    tipoConta: sorteio.um(['Corrente', 'Corrente', 'Poupança']),
    asoValidade: vaga.saiu ? undefined : validade(sorteio, hoje, 360),
    usaVT: sorteio.chance(0.85),
    usaVR: !aprendiz,
    perfilBeneficioId: vaga.linha?.escala === '12x36' ? 'vigilante' : 'asg',
    perfilBeneficioOrigem: { tipo: 'funcao' },
    dependentesIrrf: filhos.length,
    filhosSalarioFamilia: filhos.map(f => ({ nascimento: f.dtNascto, invalido: false })),
    esocial,
  })
}

/**
 * Days of the week, with 0 for Sunday and 6 for Saturday. The 12x36 pattern is absent because its
 * days off follow from `diaBase`.
 */
const FOLGAS: Record<string, number[]> = { '6x1': [0], '5x2': [0, 6] }
const INTERVALO: Record<string, number> = { '12x36': 60, '6x1': 60, '5x2': 60 }

/**
 * Office staff, freelancers and leavers have no post and get no posting. The id reuses the number
 * after 'pessoa-', so 'pessoa-040' gives 'lotacao-040'.
 */
function lotacaoDeExemplo(pessoa: Funcionario, { posto, linha, ordem }: Vaga, hoje: Dia): Lotacao | null {
  if (!posto || !linha) return null
  return {
    id: `lotacao-${pessoa.id.slice(7)}`,
    funcionarioId: pessoa.id,
    funcionarioNome: pessoa.nome,
    postoId: posto.id,
    postoNome: posto.nome,
    status: 'Ativo',
    tipoJornada: linha.escala,
    horaEntrada: linha.horaInicio,
    horaSaida: linha.horaFim,
    intervaloMin: INTERVALO[linha.escala] ?? null,
    // Colegas do mesmo plantão entram em dias alternados: o posto nunca fica vazio.
    diaBase: linha.escala === '12x36' ? somarDias(hoje, -360 + (ordem % 2)) : '',
    diasFolga: FOLGAS[linha.escala] ?? [],
  }
}

/** Logo que o período se completa; se foi há pouco, daqui a umas semanas. */
function feriasSemDemora(sorteio: Sorteio, direitoEm: Dia, hoje: Dia): Dia {
  // With the right acquired 100 days ago, the start falls 1 to 60 days after it, at least 40 days
  // before today, so even 30 days of holiday are over.
  const desde = diasEntre(direitoEm, hoje) ?? 0
  return desde > 45 ? somarDias(direitoEm, sorteio.inteiro(1, desde - 40)) : somarDias(hoje, sorteio.inteiro(10, 30))
}

const FIM_DE_SEMANA = [0, 6]

/** O dia mais próximo em que a lei as deixa começar: nem em feriado ou fim de semana, nem nos dois dias antes deles. */
function diaDeComecar(dia: Dia, passo: 1 | -1, feriados: Calendario): Dia {
  // Retries one day at a time in the direction of `passo`. With no holidays near, a Saturday goes
  // back to Wednesday with -1 and forward to Monday with 1.
  const deFolga =
    FIM_DE_SEMANA.includes(diaDaSemana(dia)) || calendarioDoMes(dia.slice(0, 7), feriados).feriados.has(dia)
  return deFolga || diaProtegidoPeloArt134(dia, feriados, FIM_DE_SEMANA)
    ? diaDeComecar(somarDias(dia, passo), passo, feriados)
    : dia
}

/** As férias de quem está de férias hoje e as já gozadas nos períodos aquisitivos completos. */
function feriasDeExemplo(pessoa: Funcionario, hoje: Dia, semExcecao: boolean, feriados: Calendario): Ferias[] {
  const { id, nome, empresaId = '', admissao, status } = pessoa
  if (!admissao || id === COM_FERIAS_NO_LIMITE) return []
  // A separate generator, so changes to holidays leave the drawn values of the record untouched.
  const sorteio = criarSorteio(`ferias ${id}`)
  const feitas: Ferias[] = []
  // One turn per completed acquisition period: 770 days of service give two.
  for (let ano = 0; somarMeses(admissao, 12 * (ano + 1)) <= hoje; ano++) {
    const direitoEm = somarMeses(admissao, 12 * (ano + 1))
    // True for the latest completed period, the one whose following twelve months haven't run out.
    const ultimo = somarMeses(direitoEm, 12) > hoje
    const agora = ultimo && status === 'Férias'
    const doAno = agora ? somarDias(hoje, -sorteio.inteiro(1, 24)) : somarDias(direitoEm, sorteio.inteiro(60, 320))
    const marcadas = semExcecao && ultimo ? feriasSemDemora(sorteio, direitoEm, hoje) : doAno
    // Skips what would be too far ahead or would start on or after the departure. The period stays
    // without holidays, and `primeiroAnoEmAberto` can then find it open.
    if (marcadas > somarDias(hoje, 45) || (pessoa.desligamentoEm && marcadas >= pessoa.desligamentoEm)) continue
    // Whoever takes 20 days sells the other 10, recorded in `diasAbono`.
    const dias = sorteio.chance(0.2) && !agora ? 20 : 30
    // Quem hoje trabalha já voltou delas.
    const haDias = diasEntre(marcadas, hoje) ?? 0
    // A 30-day holiday begun 10 days ago would still be running for someone marked as active.
    // Moving it back 30 days makes it end 11 days ago.
    const combinado = !agora && haDias >= 0 && haDias < dias ? somarDias(marcadas, -dias) : marcadas
    // The direction preserves the meaning of the date: future starts move forward, past ones move
    // back. A current holiday begun more than 12 days ago moves forward, since going further back
    // could end it before today.
    const inicio = diaDeComecar(combinado, haDias < 0 || (agora && haDias > 12) ? 1 : -1, feriados)
    const fim = somarDias(inicio, dias - 1)
    feitas.push({
      id: `ferias-${id.slice(7)}-${ano + 1}`,
      funcionarioId: id,
      funcionarioNome: nome,
      empresaId,
      aquisitivoDe: somarMeses(admissao, 12 * ano),
      aquisitivoAte: somarDias(direitoEm, -1),
      concessivoAte: somarDias(somarMeses(direitoEm, 12), -1),
      faltasNoAquisitivo: sorteio.um([0, 0, 0, 1, 2]),
      inicio,
      fim,
      diasGozados: dias,
      diasAbono: 30 - dias,
      adiantar13: sorteio.chance(0.3),
      status: 'Programada',
      comunicadoEm: somarDias(inicio, -42) <= hoje ? somarDias(inicio, -42) : undefined,
    })
  }
  return feitas.map(semVazios)
}

/** O relógio da demonstração é recente: do que houve antes dele, responde a ficha. */
function primeiroAnoEmAberto(admissao: Dia, ferias: readonly Ferias[], hoje: Dia): Dia {
  // Holidays still to start don't count, so their period remains open. With the periods from
  // 2023-03-10 and 2024-03-10 taken, the answer is 2025-03-10; a gap in the middle is returned
  // first.
  const tirados = new Set(ferias.flatMap(({ aquisitivoDe, inicio }) => (inicio <= hoje ? aquisitivoDe : [])))
  let ano = admissao
  while (tirados.has(ano)) ano = somarMeses(ano, 12)
  return ano
}

export interface Quadro {
  pessoas: Funcionario[]
  lotacoes: Lotacao[]
  ferias: Ferias[]
  ausencias: Ausencia[]
}

type CampoDeValidade = 'cnvValidade' | 'reciclagemValidade' | 'asoValidade'

/** O que o DP tem por renovar neste mês. A carteira vencida é de um vigilante que está afastado. */
const A_RENOVAR: readonly [campo: CampoDeValidade, cargo: string, status: SituacaoDaFicha, emDias: number][] = [
  ['cnvValidade', 'Vigilante', 'Ativo', 18],
  ['cnvValidade', 'Vigilante', 'Afastado', -20],
  ['reciclagemValidade', 'Vigilante', 'Ativo', 27],
  ['asoValidade', 'Porteiro', 'Ativo', 8],
  ['asoValidade', 'Auxiliar de Serviços Gerais (ASG)', 'Ativo', 16],
  ['asoValidade', 'Recepcionista', 'Ativo', 25],
]

/** Cada prazo fica com uma pessoa diferente, que tem posto e não é das que se veem primeiro. */
function porPrazosARenovar({ pessoas, lotacoes }: Quadro, hoje: Dia): void {
  // Candidates have a post, no departure set and no place among the people shown first, whose
  // records should have nothing pending.
  const primeiros = quemSeMostra(pessoas, hoje)
  const noPosto = new Set(lotacoes.map(({ funcionarioId }) => funcionarioId))
  const livres = pessoas.filter(({ id, desligamentoEm }) => noPosto.has(id) && !primeiros.has(id) && !desligamentoEm)
  for (const [campo, cargo, status, emDias] of A_RENOVAR) {
    // Searches from the end, and `splice` removes the chosen person so that no one receives two
    // deadlines. When nobody matches, that deadline is skipped.
    const i = livres.findLastIndex(pessoa => pessoa.cargo === cargo && pessoa.status === status)
    for (const pessoa of i < 0 ? [] : livres.splice(i, 1)) pessoa[campo] = somarDias(hoje, emDias)
  }
}

/**
 * The returned lists refer to people by id, and later steps alter the same `pessoas` objects in
 * place. Given the same day and posts, the ids come out the same.
 */
export function quadroDeExemplo(hoje: Dia, postos: readonly Posto[]): Quadro {
  const quadro: Quadro = { pessoas: [], lotacoes: [], ferias: [], ausencias: [] }
  const vagas = vagasDoQuadro(postos)
  // Holidays depend on the place, so each person's calendar is that of their post, with `PRACA` as
  // the default location.
  const { doPosto } = calendariosDosPostos(postos, { localPadrao: PRACA })
  const identidades = identidadesDeExemplo(vagas, hoje)
  for (const [i, vaga] of vagas.entries()) {
    const pessoa = fichaDeExemplo(i, hoje, vaga, identidades[i]!)
    quadro.pessoas.push(pessoa)
    const lotacao = lotacaoDeExemplo(pessoa, vaga, hoje)
    if (lotacao) quadro.lotacoes.push(lotacao)
    const ferias = feriasDeExemplo(pessoa, hoje, identidades[i]!.semExcecao, doPosto(vaga.posto?.id))
    quadro.ferias.push(...ferias)
    if (pessoa.admissao) pessoa.feriasEmAbertoDesde = primeiroAnoEmAberto(pessoa.admissao, ferias, hoje)
  }
  // Needs the complete staff, so it stays outside the loop. It also precedes the deadlines:
  // `situacaoDeExemplo` gives no one the status 'Afastado', which one of them looks for.
  quadro.ausencias.push(...porAusentes(quadro, hoje))
  porPrazosARenovar(quadro, hoje)
  return quadro
}
