/*
 * Builds the demonstration's shifts and vacancy summaries out of records read from the acervo.
 * gerar first draws the grid with the shifts already there, publishes the people still to be
 * published, and has quemCobre fill the vacancies. Each resulting shift then gets its alarm stamp,
 * and only after that is the grid drawn again, with all the shifts, to work out the summaries for
 * today and tomorrow. The parts named in depoisDe have to come first.
 */
import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { primeirosDaLista } from '@/cadastro/demonstracao/primeiros'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { tipoDeVinculo } from '@/cadastro/vinculo'
import { type Dia, diasEntre, somarDias } from '@/data/calendario/dias'
import { instanteDoDia, paraISO } from '@/data/calendario/fuso'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { AjusteDeFrequencia, Ponto } from '@/ponto/tipos'
import { tipoDaAusencia } from '../jornada/coberturas'
import { toleranciasDoPonto } from '../jornada/jornadaParaFrequencia'
import type { Lotacao, Posto, Turno } from '../tipos'
import { provasDePresenca } from '../valendo/presenca'
import { carimboDoAlarme } from './carimboDoAlarme'
import { type CelulaDoDia, chaveDoDia, deixaAVaga, type PessoaNaCelula } from './celulas'
import { quemCobre, type Vaga, vagasDaCelula } from './demonstracao/coberturas'
import { documentosAVencer } from './documentosAVencer'
import { inicioDoPeriodo } from './estadoDaAgenda'
import { postosComFonteDePresenca } from './fonteDePresenca'
import { comOsTurnos, criarQuadro, diasSeguidos, faltaPublicar, SEM_TURNOS } from './quadro'
import { ausenciasDaFrequencia, rotulosDeAusencia } from './rotulosDeAusencia'
import { idDoTurno, inicioDoTurno, MS_POR_MINUTO } from './turno'
import { resumosAGuardar, vagasDoQuadro } from './vagasDoQuadro'

const SEMANAS_PARA_TRAS = 2
const SUPERVISAO = 'Supervisão de Operações'

interface Lugar {
  celula: CelulaDoDia
  pessoa: PessoaNaCelula
}

/**
 * Gives 16:00 on an eve, 16 * 60 being minutes. With today on the 15th, a shift on the 10th gets
 * the 9th, and one on the 20th gets the 14th, so the instant falls before today even for future
 * shifts.
 */
const naVespera = (dia: Dia, hoje: Dia) => paraISO(instanteDoDia(somarDias(dia < hoje ? dia : hoje, -1), 16 * 60))

type NoTurno = Pick<PessoaNaCelula, 'funcionarioId' | 'nome' | 'funcao' | 'horario'>

const turnoPublicado = ({ postoId, data }: CelulaDoDia, quem: NoTurno, hoje: Dia): Turno => ({
  id: idDoTurno(postoId, data, quem.funcionarioId),
  postoId,
  data,
  funcionarioId: quem.funcionarioId,
  funcionarioNome: quem.nome,
  funcao: quem.funcao,
  horario: quem.horario,
  estado: 'publicado',
  publicadoEm: naVespera(data, hoje),
  publicadoPor: SUPERVISAO,
})

function turnoDaCobertura({ celula, funcao, horario, ausente }: Vaga, quem: Funcionario, hoje: Dia): Turno {
  // The function and hours are those of the vacancy, not the person's own post, because someone
  // may cover a function close to theirs.
  const turno = turnoPublicado(celula, { funcionarioId: quem.id, nome: quem.nome, funcao, horario }, hoje)
  const inicio = inicioDoTurno(turno)
  // Without a known start, or before it, there is no arrival: the spread of false further down
  // adds no field, and the shift goes without a manual presence.
  const chegou = inicio !== null && inicio <= Date.now() && celula.data <= hoje
  return {
    ...turno,
    origem: 'avulso',
    vinculo: tipoDeVinculo(quem),
    cobre: ausente
      ? {
          grupoId: `cobertura-${ausente.funcionarioId}-${quem.id}`,
          funcionarioId: ausente.funcionarioId,
          nome: ausente.nome,
          motivo: tipoDaAusencia(ausente.afastadaPor),
        }
      : { motivo: 'vaga' },
    // A reserva não tem um relógio seu: quem a recebe no posto diz que chegou.
    ...(chegou && { presencaManual: paraISO(inicio), presencaManualPor: `${SUPERVISAO} · demonstração` }),
  }
}

function gerar(hoje: Dia, acervo: Acervo) {
  const postos = acervo<Posto>('postos')
  const escalas = acervo<Lotacao>('escalas')
  const funcionarios = acervo<Funcionario>('funcionarios')
  const ocorrencias = [
    ...acervo<Ocorrencia>('ocorrencias'),
    ...ausenciasDaFrequencia(acervo<AjusteDeFrequencia>('frequencia_ajustes')),
  ]
  const ferias = acervo<Ferias>('ferias')
  const config = acervo<ParametrosDoDp & { id: string }>('config').find(({ id }) => id === 'dp')
  const amanha = somarDias(hoje, 1)
  // Counted from tomorrow and not from today: on the last day of a week, tomorrow already belongs
  // to the next one, and the week after that is the one left unpublished.
  const semanaQueVem = somarDias(inicioDoPeriodo(amanha, 7), 7)
  const primeiro = somarDias(inicioDoPeriodo(hoje, 7), -7 * SEMANAS_PARA_TRAS)
  // If today and tomorrow share a week that starts on the 15th, primeiro is the 1st and
  // semanaQueVem the 22nd: 21 days between them plus 7 make 28, up to the 28th. When tomorrow
  // opens a new week, the total is 35.
  const dias = diasSeguidos(primeiro, diasEntre(primeiro, semanaQueVem)! + 7)
  const registros = { postos, escalas, funcionarios, ocorrencias, ferias, config }
  const deRemanejo = comOsTurnos(SEM_TURNOS, acervo<Turno>('turnos'))
  const linhas = criarQuadro({ ...registros, dias })(deRemanejo)
  // Days on the outside, posts on the inside: two posts over two days come out as A1, B1, A2, B2.
  // quemCobre depends on this order, because it looks only at the last day a person covered to
  // decide on rest; going post by post would break that check.
  const celulas = dias.flatMap((_, i) => linhas.map(linha => linha.celulas[i]!))

  // The roster's own shifts stop before semanaQueVem, whereas the vacancies further down are taken
  // from every cell, that week included.
  const publicados = celulas
    .filter(({ data }) => data < semanaQueVem)
    .flatMap(celula => celula.pessoas.filter(faltaPublicar).map((pessoa): Lugar => ({ celula, pessoa })))
  // Amanhã falta um vigilante, e ninguém ficou a mais no posto dele.
  const exemplares = primeirosDaLista(funcionarios, hoje)
  // With the real total equal to the planned one, a single refusal leaves the post one short. The
  // match is kept as the very object from publicados, which is what lets the map below recognise
  // it by identity. If nobody fits, recusa is undefined and no shift is refused.
  const recusa = publicados.findLast(
    ({ celula, pessoa }) =>
      celula.data === amanha &&
      pessoa.funcao === 'Vigilante' &&
      !deixaAVaga(pessoa) &&
      !exemplares.has(pessoa.funcionarioId) &&
      !celula.conferirCargos &&
      celula.totalReal === celula.totalPrevisto,
  )
  const sorteio = criarSorteio('respostas')
  const daEscala = publicados.map((lugar): Turno => {
    const { celula, pessoa } = lugar
    // The refusal is tested first, so it does not depend on the draw. Someone who leaves the
    // vacancy gets no answer at all, and the rest confirm with a chance of 0.4.
    const respondeu = lugar === recusa || (!deixaAVaga(pessoa) && sorteio.chance(0.4))
    const resposta = {
      estado: lugar === recusa ? 'recusado' : 'confirmado',
      respondidoEm: naVespera(celula.data, hoje),
    } as const
    return { ...turnoPublicado(celula, pessoa, hoje), ...(respondeu && resposta) }
  })

  const lotados = new Set(escalas.filter(({ status }) => status === 'Ativo').map(({ funcionarioId }) => funcionarioId))
  const { impedidos } = documentosAVencer(funcionarios, hoje)
  const ausentes = rotulosDeAusencia(ocorrencias, ferias)
  // The reserve: active people without an active allocation and without an impediment. Absences
  // are not filtered here because they vary by day; quemCobre receives ausentes and checks them
  // date by date.
  const livres = funcionarios.filter(
    p => estaAtiva(p) && p.status === 'Ativo' && !lotados.has(p.id) && !impedidos.has(p.id),
  )
  const comEscalaZerada = escalas.filter(({ escalaZerada }) => escalaZerada?.length)
  const aCobrir = celulas.flatMap(celula => vagasDaCelula(celula, comEscalaZerada))
  const cobertos = [...quemCobre(aCobrir, livres, ausentes)].map(([vaga, quem]) => turnoDaCobertura(vaga, quem, hoje))

  const { faltaMin } = toleranciasDoPonto({}, config ?? {})
  const pontos = agruparPor(acervo<Ponto>('pontos'), ({ funcionarioId, data }) =>
    chaveDoDia(funcionarioId, data.slice(0, 10)),
  )
  const batidasNoTurno = ({ funcionarioId, data }: Turno) =>
    // Quem entra à noite bate, na hora universal, já no dia seguinte, e quem saiu de manhã entrou na véspera.
    [-1, 0, 1].map(n => somarDias(data, n)).flatMap(dia => pontos.get(chaveDoDia(funcionarioId, dia)) ?? [])
  const comFonte = postosComFonteDePresenca(postos, acervo('dispositivos'), [])
  // The stamp is judged at the earliest of three instants: now, the start of tomorrow, and the
  // shift's start plus faltaMin. With a start at 07:00 and a faltaMin of 30, a shift is judged at
  // 07:30 even if it is now 15:00; one that has not started is judged no later than now.
  const turnos = [...daEscala, ...cobertos].map(turno => ({
    ...turno,
    ...carimboDoAlarme(turno, {
      agora: Math.min(Date.now(), instanteDoDia(amanha, 0), (inicioDoTurno(turno) ?? 0) + faltaMin * MS_POR_MINUTO),
      faltaMin,
      provas: provasDePresenca(turno, { batidas: batidasNoTurno(turno) }),
      dispensada: ausentes.has(chaveDoDia(turno.funcionarioId, turno.data)),
      temFonte: comFonte.has(turno.postoId),
    }),
  }))

  // The first grid was drawn before these shifts existed, so its vacancies do not count the covers
  // or the refusal. The summaries need this second set, which adds the new shifts to the earlier
  // ones.
  const comTodos = comOsTurnos(deRemanejo, turnos)
  // Each summary is dated at the first instant of the day before it: today's carries yesterday at
  // 00:00, and tomorrow's carries today at 00:00.
  const resumos = [hoje, amanha].flatMap(data =>
    resumosAGuardar({
      data,
      ...vagasDoQuadro(criarQuadro({ ...registros, dias: [data] })(comTodos)),
      em: paraISO(instanteDoDia(somarDias(data, -1), 0)),
      email: { ok: false, motivo: 'sem-email' },
    }),
  )
  return [
    ...turnos.map(turno => documento('turnos', turno)),
    ...resumos.map(resumo => documento('escalas_resumos', resumo)),
  ]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['escalas', 'escalas/trocar', 'escalas/zerar', 'escalas/lotar', 'ponto'],
  gerar,
}
