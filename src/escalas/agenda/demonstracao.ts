import type { Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer, tipoDeVinculo } from '@/cadastro/vinculo'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { instanteDoDia, paraISO } from '@/data/calendario/fuso'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import type { ParametrosDoDp } from '@/folha/parametros'
import { toleranciasDoPonto } from '@/ponto/frequencia/jornada'
import { porPessoa } from '@/ponto/frequencia/registrosDoPonto'
import type { Ponto } from '@/ponto/tipos'
import { tipoDaAusencia } from '../jornada/coberturas'
import { horarioDosMinutos } from '../jornada/horas'
import type { Lotacao, Posto, Turno } from '../tipos'
import { carimboDoAlarme } from './carimboDoAlarme'
import { type CelulaDoDia, chaveDoDia, deixaAVaga, type PessoaNaCelula } from './celulas'
import { documentosAVencer } from './documentosAVencer'
import { postosComFonteDePresenca } from './fonteDePresenca'
import { comOsTurnos, criarQuadro, diasSeguidos, faltaPublicar, SEM_TURNOS } from './quadro'
import { rotulosDeAusencia } from './rotulosDeAusencia'
import { idDoTurno, inicioDoTurno, MS_POR_HORA, MS_POR_MINUTO } from './turno'
import { resumosAGuardar, vagasDoQuadro } from './vagasDoQuadro'

const DIAS_PARA_TRAS = 14
const DIAS_PARA_A_FRENTE = 7
const SUPERVISAO = 'Supervisão de Operações'
const MAXIMO_DE_COBERTURAS_POR_PESSOA = 4

interface Lugar {
  celula: CelulaDoDia
  pessoa: PessoaNaCelula
}

const naVespera = (dia: Dia, hoje: Dia) => paraISO(instanteDoDia(somarDias(dia < hoje ? dia : hoje, -1), 16 * 60))

const turnoDoLugar = ({ celula: { postoId, data }, pessoa }: Lugar, hoje: Dia): Turno => ({
  id: idDoTurno(postoId, data, pessoa.funcionarioId),
  postoId,
  data,
  funcionarioId: pessoa.funcionarioId,
  funcionarioNome: pessoa.nome,
  funcao: pessoa.funcao,
  horario: pessoa.horario,
  estado: 'publicado',
  publicadoEm: naVespera(data, hoje),
  publicadoPor: SUPERVISAO,
})

function coberturaDoLugar(lugar: Lugar, quem: Funcionario, hoje: Dia): Turno {
  const { funcionarioId, nome, afastadaPor } = lugar.pessoa
  const pessoa = { ...lugar.pessoa, funcionarioId: quem.id, nome: quem.nome }
  const motivo = tipoDaAusencia(afastadaPor)
  return {
    ...turnoDoLugar({ ...lugar, pessoa }, hoje),
    origem: 'avulso',
    vinculo: tipoDeVinculo(quem),
    cobre: { grupoId: `cobertura-${funcionarioId}-${quem.id}`, funcionarioId, nome, motivo },
  }
}

/** Freelancers nos dias que passaram; daqui para a frente, também a reserva. Sobram vagas por cobrir. */
function coberturas(lugares: readonly Lugar[], livres: readonly Funcionario[], hoje: Dia): Turno[] {
  const sorteio = criarSorteio('coberturas')
  const diasDe = new Map(livres.map(({ id }): [string, Dia[]] => [id, []]))
  const descansou = ({ id }: Funcionario, dia: Dia) =>
    diasDe.get(id)!.length < MAXIMO_DE_COBERTURAS_POR_PESSOA &&
    !diasDe.get(id)!.some(outro => outro >= somarDias(dia, -2))
  const abertos = lugares.filter(({ celula, pessoa }) => celula.vagos && pessoa.afastadaPor && !pessoa.remanejadaPara)
  return abertos.flatMap(lugar => {
    const { data } = lugar.celula
    const servem = livres.filter(
      quem => quem.cargo === lugar.pessoa.funcao && (data > hoje || ehFreelancer(quem)) && descansou(quem, data),
    )
    if (!servem.length || sorteio.chance(0.35)) return []
    const quem = sorteio.um(servem)
    diasDe.get(quem.id)!.push(data)
    const turno = coberturaDoLugar(lugar, quem, hoje)
    if (data >= hoje) return { ...turno, ...(!ehFreelancer(quem) && sorteio.chance(0.3) && { avisoClt: true }) }
    return {
      ...turno,
      presencaManual: paraISO(inicioDoTurno(turno)),
      presencaManualPor: `${SUPERVISAO} · demonstração`,
    }
  })
}

function gerar(hoje: Dia, acervo: Acervo) {
  const postos = acervo<Posto>('postos')
  const escalas = acervo<Lotacao>('escalas')
  const funcionarios = acervo<Funcionario>('funcionarios')
  const ocorrencias = acervo<Ocorrencia>('ocorrencias')
  const ferias = acervo<Ferias>('ferias')
  const config = acervo<ParametrosDoDp & { id: string }>('config').find(({ id }) => id === 'dp')
  const dias = diasSeguidos(somarDias(hoje, -DIAS_PARA_TRAS), DIAS_PARA_TRAS + 1 + DIAS_PARA_A_FRENTE)
  const registros = { postos, escalas, funcionarios, ocorrencias, ferias, config }
  const deRemanejo = comOsTurnos(SEM_TURNOS, acervo<Turno>('turnos'))
  const linhas = criarQuadro({ ...registros, dias })(deRemanejo)
  const lugares = dias.flatMap((_, i) =>
    linhas.flatMap(({ celulas }) =>
      celulas[i]!.pessoas.filter(faltaPublicar).map(pessoa => ({ celula: celulas[i]!, pessoa })),
    ),
  )

  const comEscala = new Set(postos.filter(({ regimeEscala }) => regimeEscala === 'escala').map(({ id }) => id))
  const comFonte = postosComFonteDePresenca(postos, acervo('dispositivos'), [])
  const publicados = lugares.filter(({ celula }) => comEscala.has(celula.postoId))
  const amanha = somarDias(hoje, 1)
  const recusa = publicados.findLast(({ celula, pessoa }) => celula.data === amanha && !deixaAVaga(pessoa))
  const sorteio = criarSorteio('respostas')
  const daEscala = publicados.map((lugar): Turno => {
    const respondeu = lugar === recusa || (!deixaAVaga(lugar.pessoa) && sorteio.chance(0.4))
    const resposta = {
      estado: lugar === recusa ? 'recusado' : 'confirmado',
      respondidoEm: naVespera(lugar.celula.data, hoje),
    } as const
    return { ...turnoDoLugar(lugar, hoje), ...(respondeu && resposta) }
  })

  const lotados = new Set(escalas.filter(({ status }) => status === 'Ativo').map(({ funcionarioId }) => funcionarioId))
  const { impedidos } = documentosAVencer(funcionarios, hoje)
  const ausentes = rotulosDeAusencia(ocorrencias, ferias)
  const livres = funcionarios.filter(
    p => estaAtiva(p) && p.status === 'Ativo' && !lotados.has(p.id) && !impedidos.has(p.id),
  )
  const cobertos = coberturas(lugares, livres, hoje).filter(t => !ausentes.has(chaveDoDia(t.funcionarioId, t.data)))

  const chamaveis = livres.filter(ehFreelancer)
  const reforcar = (dia: Dia, temFonte: boolean, horario?: string): Turno[] => {
    const lugar = publicados.find(({ celula }) => celula.data === dia && comFonte.has(celula.postoId) === temFonte)
    const ocupado = ({ id }: Funcionario) => cobertos.some(t => t.funcionarioId === id && t.data === dia)
    const quem = chamaveis.findLast(pessoa => !ocupado(pessoa))
    if (!lugar || !quem) return []
    chamaveis.splice(chamaveis.indexOf(quem), 1)
    return [{ ...coberturaDoLugar(lugar, quem, hoje), ...(horario && { horario }), cobre: { motivo: 'vaga' } }]
  }
  const agora = Math.min(Date.now(), instanteDoDia(amanha, 0) - 1)
  const haUmaHora = Math.max(0, Math.floor((agora - instanteDoDia(hoje, 0)) / MS_POR_HORA) - 1) * 60
  const deAgora = [haUmaHora, (haUmaHora + 360) % 1440].map(horarioDosMinutos).join('–')
  // Ninguém deu sinal: nem o de ontem, nem o de há pouco, nem o do posto onde nada diria se veio.
  const reforcos = [
    ...reforcar(somarDias(hoje, -1), true),
    ...reforcar(hoje, true, deAgora),
    ...reforcar(hoje, false, deAgora),
  ]

  const { faltaMin } = toleranciasDoPonto({}, config ?? {})
  const pontos = porPessoa(acervo<Ponto>('pontos'))
  const turnos = [...daEscala, ...cobertos, ...reforcos].map(turno => ({
    ...turno,
    ...carimboDoAlarme(turno, {
      agora: Math.min(Date.now(), instanteDoDia(amanha, 0), (inicioDoTurno(turno) ?? 0) + faltaMin * MS_POR_MINUTO),
      faltaMin,
      batidas: pontos.get(turno.funcionarioId) ?? [],
      dispensada: ausentes.has(chaveDoDia(turno.funcionarioId, turno.data)),
      temFonte: comFonte.has(turno.postoId),
    }),
  }))

  const vagas = vagasDoQuadro(criarQuadro({ ...registros, dias: [amanha] })(comOsTurnos(deRemanejo, turnos)))
  const resumos = resumosAGuardar({
    data: amanha,
    ...vagas,
    em: paraISO(instanteDoDia(hoje, 0)),
    email: { ok: false, motivo: 'sem-email' },
  })
  return [
    ...turnos.map(turno => documento('turnos', turno)),
    ...resumos.map(resumo => documento('escalas_resumos', resumo)),
  ]
}

export const parte: ParteDaDemonstracao = {
  depoisDe: ['escalas', 'escalas/trocar', 'escalas/zerar', 'escalas/lotar', 'ponto'],
  gerar,
}
