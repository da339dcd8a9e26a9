import { acharCargo } from '@/cadastro/cargos'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import { fichaNaData, mudancasOrdenadas } from '@/cadastro/contrato/vigenciaContratual'
import type { Cargo, Empresa, EsocialDaFicha, Funcionario } from '@/cadastro/tipos'
import type { SindicatoNoEsocial } from '@/convencoes/regua/enquadrarPessoa'
import { type Dia, ehDiaIso, ehMes, somarDias } from '@/data/calendario/dias'
import { soDigitos } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import type { Lotacao } from '@/escalas/tipos'
import { cortarTexto } from '../montagem/campos'
import type { ReferenciaDoEvento } from '../tipos'
import { APRENDIZ, enquadramentoDaPessoa, PRAZO_DETERMINADO } from './categoria'
import { type JornadaDaEntrada, jornadaDaEntrada } from './jornada'

export interface CadastroDoContrato {
  empresa: Empresa | null | undefined
  cargos?: readonly Cargo[]
  lotacoes?: readonly Lotacao[]
  sindicatoPelaRegua?: SindicatoNoEsocial | null
}

export interface ContratoDaEntrada {
  matricula: string | null
  dtAdm: string
  /** "S": a pessoa já era da empresa quando ela entrou no eSocial. */
  cadIni: 'S' | 'N' | null
  dtOpcFGTS: string | null
  dtBase: number | null
  cnpjSindCategProf: string | null
  aprendiz: NonNullable<EsocialDaFicha['aprendiz']> | null
  nmCargo: string
  cboCargo: string | null
  codCateg: string
  salarioCentavos: number | null
  undSalFixo: string
  tpContr: string | null
  dtTerm: Dia | null
  clauAssec: boolean
  cnpjLocal: string
  descLocal: string | null
  horario: JornadaDaEntrada
}

const POR_MES = '5'

export const matriculaNoEsocial = ({ esocial, matricula }: Funcionario): string | null =>
  cortarTexto(esocial?.matriculaNoEsocial) || cortarTexto(matricula) || null

/** De quem foi readmitido, os eventos com essa matrícula são do emprego que já acabou. */
export const ehDeContratoAnterior = (
  { contratosAnteriores = [] }: Pick<Funcionario, 'contratosAnteriores'>,
  matricula: string | null | undefined,
): boolean => contratosAnteriores.some(um => (um.matriculaNoEsocial || um.matricula) === matricula)

/** A ficha no contrato e na empresa do dia, com a matrícula por que o governo lá a conhece. */
export function fichaNoVinculoDe(ficha: Funcionario, dia: Dia): Funcionario {
  const noContrato = noContratoDoMes(ficha, dia.slice(0, 7))
  const { admissao = '', desligamentoEm = '' } = noContrato
  const jaAcabou = admissao !== (ficha.admissao ?? '')
  const { dtTransf, matriculaAnterior } = ficha.esocial?.transferencia ?? {}
  if (!jaAcabou && (!ficha.transferenciaId || !ehDiaIso(dtTransf) || dia >= dtTransf)) return noContrato
  const { transferencia: _, ...esocial } = noContrato.esocial ?? {}
  // Quem saiu de uma empresa, e foi readmitido noutra, não chegou a ela por transferência.
  const origens = (ficha.empresasAnteriores ?? []).filter(
    ({ ultimoDia }) => ultimoDia >= admissao && (!jaAcabou || ultimoDia < desligamentoEm),
  )
  // Da matriz à filial, o vínculo continua: só acaba na passagem a outro empregador.
  const saidas = origens.filter(({ mesmoEmpregador }) => !mesmoEmpregador)
  const vinhaDe = saidas.findLast(({ ultimoDia }) => ultimoDia < dia)
  const fim = saidas.find(({ ultimoDia }) => dia <= ultimoDia)
  const deEntao = origens.find(({ ultimoDia }) => dia <= ultimoDia)
  const matricula = fim?.matricula ?? (jaAcabou ? '' : matriculaAnterior)
  return {
    ...noContrato,
    empresaId: deEntao?.empresaId ?? noContrato.empresaId,
    transferenciaId: '',
    // O da ficha é o da saída de agora.
    motivoDesligamento: '',
    desligamentoEm: fim?.ultimoDia ?? (jaAcabou ? desligamentoEm : somarDias(dtTransf!, -1)),
    esocial: {
      ...esocial,
      ...(matricula && { matriculaNoEsocial: matricula }),
      ...(vinhaDe && { transferencia: { dtTransf: somarDias(vinhaDe.ultimoDia, 1) } }),
    },
  }
}

export const referenciaDaPessoa = (ficha: Funcionario): ReferenciaDoEvento => ({
  tipo: 'pessoa',
  funcionarioId: ficha.id,
  cpf: soDigitos(ficha.cpf),
  matricula: matriculaNoEsocial(ficha),
})

/** O dia em que a pessoa passou a trabalhar para esta empresa: o da transferência, ou o da admissão. */
export const diaDaChegada = ({ esocial, admissao }: Funcionario): Dia | null =>
  [esocial?.transferencia?.dtTransf, admissao].find(ehDiaIso) ?? null

function inicioNoEsocial(empresa: CadastroDoContrato['empresa']): Dia | null {
  const { inicioNaoPeriodicos, jaNoGoverno } = empresa?.esocial ?? {}
  if (ehDiaIso(inicioNaoPeriodicos)) return inicioNaoPeriodicos
  return ehMes(jaNoGoverno?.desde) ? `${jaNoGoverno.desde}-01` : null
}

function cadastroInicial(ficha: Funcionario, empresa: CadastroDoContrato['empresa']): ContratoDaEntrada['cadIni'] {
  const inicio = inicioNoEsocial(empresa)
  const chegada = diaDaChegada(ficha)
  if (!inicio || !chegada) return null
  const abriuDepois = (empresa?.esocial?.dataAbertura ?? '') >= inicio.slice(0, 7)
  return chegada < inicio && !abriuDepois ? 'S' : 'N'
}

/** O dia do contrato que a admissão retrata; o que mudou depois dele vai em S-2206. */
export const diaRetratadoNaAdmissao = (ficha: Funcionario, empresa: CadastroDoContrato['empresa']): Dia =>
  (cadastroInicial(ficha, empresa) === 'S' ? inicioNoEsocial(empresa) : diaDaChegada(ficha)) ?? ''

/** O contrato como estava registrado no dia: um aumento retroativo não reescreve os eventos de antes dele. */
export function fichaRegistradaEm(ficha: Funcionario, dia: Dia): Funcionario {
  const vigenciasContratuais = mudancasOrdenadas(ficha.vigenciasContratuais).map(uma => ({ ...uma, dtEf: null }))
  const deEntao = fichaNaData({ ...ficha, vigenciasContratuais }, dia)
  // O que naquele dia estava em branco não tem outro valor senão o de hoje.
  return {
    ...ficha,
    vinculo: deEntao.vinculo || ficha.vinculo,
    experienciaDias: deEntao.experienciaDias ?? ficha.experienciaDias,
    experienciaProrrogacaoDias: deEntao.experienciaProrrogacaoDias ?? ficha.experienciaProrrogacaoDias,
    salarioCentavos: deEntao.salarioCentavos || ficha.salarioCentavos,
    cargo: deEntao.cargo || ficha.cargo,
    esocial: { ...deEntao.esocial, jornada: deEntao.esocial?.jornada ?? ficha.esocial?.jornada },
  }
}

function fimDoPrazo(ficha: Funcionario, categoria: string | null): Dia | null {
  const { admissao, experienciaDias, experienciaProrrogacaoDias, esocial } = ficha
  if (categoria === APRENDIZ) return [esocial?.aprendiz?.fimDoContrato].find(ehDiaIso) ?? null
  const dias = (Number(experienciaDias) || 0) + (Number(experienciaProrrogacaoDias) || 0)
  return ehDiaIso(admissao) && dias > 0 ? somarDias(admissao, dias - 1) : null
}

/** `ficha`: como estava registrada no `dia` de que o evento fala. */
export function contratoDaEntrada(ficha: Funcionario, cadastro: CadastroDoContrato, dia: Dia): ContratoDaEntrada {
  const { empresa, cargos = [], lotacoes = [], sindicatoPelaRegua } = cadastro
  const { esocial = {} } = ficha
  const { vai, categoria, tpContr = null } = enquadramentoDaPessoa(ficha, lotacoes).enq
  const sindicato = sindicatoPelaRegua?.cnpj || esocial.cnpjSindCategProf || empresa?.esocial?.cnpjSindicatoPadrao
  return {
    matricula: matriculaNoEsocial(ficha),
    dtAdm: cortarTexto(ficha.admissao),
    cadIni: cadastroInicial(ficha, empresa),
    dtOpcFGTS: esocial.dtOpcFGTS || null,
    dtBase: sindicatoPelaRegua?.dtBase || esocial.dtBase || empresa?.esocial?.dataBasePadrao || null,
    cnpjSindCategProf: limparDocumento(sindicato) || null,
    aprendiz: (categoria === APRENDIZ && esocial.aprendiz) || null,
    nmCargo: cortarTexto(ficha.cargo),
    cboCargo: soDigitos(acharCargo(cargos, ficha.cargo)?.cbo) || null,
    codCateg: cortarTexto(vai === 'empregado' ? categoria : esocial.categoria),
    salarioCentavos: typeof ficha.salarioCentavos === 'number' ? ficha.salarioCentavos : null,
    undSalFixo: POR_MES,
    tpContr,
    dtTerm: tpContr === PRAZO_DETERMINADO ? fimDoPrazo(ficha, categoria) : null,
    clauAssec: esocial.clauAssec === 'S',
    cnpjLocal: limparDocumento(empresa?.cnpj),
    descLocal: null,
    horario: jornadaDaEntrada(ficha, lotacoes, dia),
  }
}
