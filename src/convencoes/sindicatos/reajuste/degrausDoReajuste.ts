import type { Funcionario } from '@/cadastro/tipos'
import { ehAprendiz, ehEmpregado } from '@/cadastro/vinculo'
import { type Dia, type Mes, somarDias } from '@/data/calendario/dias'
import { aplicarAliquota } from '@/data/texto/numeros'
import {
  contratoNaData,
  mudancasDoCampo,
  mudancasOrdenadas,
  valeDesde,
  valorNaData,
} from '@/folha/contrato/vigenciaContratual'
import type { Instrumento, VersaoDoInstrumento } from '../../instrumentos'
import { parteDoPiso, pisoDaPessoa } from '../../pisosDaFolha'
import { daBiblioteca } from '../../regua/biblioteca'
import { regrasNaData } from '../../regua/chaves'
import { clausulasEfetivas } from '../../regua/clausulasEfetivas'
import { enquadrarPessoa, pedidoDaPessoa } from '../../regua/enquadrarPessoa'
import { casoNaRegua, criarMemoria } from '../../regua/reguaDaPessoa'
import { type Cadastros, postoDaLotacao } from '../cadastros'

const SALARIO = 'salarioCentavos'

interface Alcance {
  percentual: number
  pisoCentavos: number
}

/** O que a pessoa recebe deste instrumento: com as somas ligadas, o percentual e a tabela podem vir de outro. */
function alcanceNaPessoa(
  cadastros: Cadastros,
  instrumentoId: string,
  pessoa: Funcionario,
  data: Dia,
  competencia: Mes,
  parte: number,
): Alcance | null {
  const { config, regua, convencoes } = cadastros
  const posto = postoDaLotacao(cadastros, pessoa.id)
  const regras = regrasNaData(config, data)
  const r = enquadrarPessoa({
    ...pedidoDaPessoa(regua, pessoa, posto),
    ...regras,
    data,
    funcoes: config.cargos,
    enquadramentoDeHoje: config,
  })
  const emVigor = clausulasEfetivas(r, regras.soma, convencoes)
  if (!emVigor) return null
  const { clausulas, soma, acordos } = emVigor
  function vemDele(tema: 'reajuste' | 'bibliotecaConvencaoId') {
    if (soma?.origem[tema] === 'convencao') return r.convencaoDeBase?.instrumento.id === instrumentoId
    return (acordos ? acordos.deQuem[tema] : r.instrumento)?.id === instrumentoId
  }
  const percentual = (vemDele('reajuste') && clausulas.reajuste?.percentual) || 0
  const comTabela = vemDele('bibliotecaConvencaoId') && daBiblioteca(convencoes, clausulas.bibliotecaConvencaoId)
  if (!percentual && !comTabela) return null
  const piso = comTabela ? pisoDaPessoa({ ...cadastros, competencia }, pessoa, posto, emVigor, parte) : null
  return { percentual: Math.max(0, percentual), pisoCentavos: piso?.centavos ?? 0 }
}

/** Do dia em que começa até o degrau seguinte, o contrato que a pessoa tinha e o salário que a versão manda pagar. */
export interface DegrauDoReajuste {
  desde: Dia
  contrato: Funcionario
  salarioCentavos: number
  devidoCentavos: number
  peloPiso: boolean
  comPercentual: boolean
}

/**
 * A vigência da versão na ficha de alguém, dividida nos dias em que o contrato ou o piso mudaram; vazia para quem ela não
 * alcança. O percentual é sobre o salário da véspera: o que se deu depois adiantou-o, e quem entrou depois só tem o piso.
 */
export function degrausDoReajuste(cadastros: Cadastros, instrumento: Instrumento, versao: VersaoDoInstrumento) {
  const { vigenteDe, vigenteAte, clausulas } = versao
  const data = [vigenteDe, cadastros.hoje, vigenteAte].sort()[1]!
  const soEstaVersao = cadastros.regua.instrumentos.map(outro =>
    outro.id === instrumento.id ? { ...outro, versoes: [versao] } : outro,
  )
  const comAVersao = { ...cadastros, regua: { ...cadastros.regua, instrumentos: soEstaVersao } }
  const tabela = daBiblioteca(cadastros.convencoes, clausulas?.bibliotecaConvencaoId)
  const pisosNovos = (tabela?.pisos ?? []).flatMap(({ aPartirDe }) => aPartirDe ?? [])
  const lembrar = criarMemoria<Alcance | null>()

  function noDegrau(ficha: Funcionario, salarioDaVespera: number, desde: Dia): DegrauDoReajuste | null {
    const contrato = contratoNaData(ficha, desde)
    const competencia = desde.slice(0, 7)
    const parte = parteDoPiso(contrato, cadastros.lotacoes.get(ficha.id))
    const caso = `${casoNaRegua(contrato, postoDaLotacao(cadastros, ficha.id)?.id, data)}\n${competencia}\n${parte}`
    const alcance = lembrar(caso, () => alcanceNaPessoa(comAVersao, instrumento.id, contrato, data, competencia, parte))
    if (!alcance) return null
    const { percentual, pisoCentavos } = alcance
    const salarioCentavos = contrato.salarioCentavos ?? 0
    // O salário que desceu é de um contrato com menos horas: o percentual do anterior não serve para ele.
    const base = salarioDaVespera <= salarioCentavos ? salarioDaVespera : 0
    const reajustado = base + (aplicarAliquota(base, Math.round(percentual * 10_000), 'metade_para_cima') ?? 0)
    return {
      desde,
      contrato,
      salarioCentavos,
      devidoCentavos: Math.max(reajustado, pisoCentavos),
      peloPiso: pisoCentavos > reajustado,
      comPercentual: percentual > 0,
    }
  }

  return (ficha: Funcionario): DegrauDoReajuste[] => {
    if (!ehEmpregado(ficha)) return []
    const { admissao = '' } = ficha
    const inicio = [admissao, vigenteDe].sort()[1]!
    const comPercentual = admissao < vigenteDe && !ehAprendiz(ficha)
    const daVespera = (comPercentual && valorNaData(ficha, SALARIO, somarDias(vigenteDe, -1))) || 0
    const mudancas = mudancasOrdenadas(ficha.vigenciasContratuais).flatMap(mudanca => [
      mudanca.aPartirDe,
      valeDesde(mudanca, SALARIO),
    ])
    const depois = [...mudancas, ...pisosNovos].filter(dia => dia > inicio && dia <= data).sort()
    return [...new Set([inicio, ...depois])].flatMap(dia => noDegrau(ficha, daVespera, dia) ?? [])
  }
}

/** O dia do degrau em que o salário novo passa a ser devido: o que valeu antes do último aumento, esta versão já não muda. */
export function comecoDoReajuste(
  ficha: Funcionario,
  degraus: readonly DegrauDoReajuste[],
): DegrauDoReajuste | undefined {
  const devidoCentavos = degraus.at(-1)?.devidoCentavos ?? 0
  if (devidoCentavos <= (ficha.salarioCentavos ?? 0)) return undefined
  const ultimoAumento = mudancasDoCampo(ficha, SALARIO).at(-1)
  const desde = ultimoAumento ? valeDesde(ultimoAumento, SALARIO) : ''
  return degraus.find(degrau => degrau.desde >= desde && degrau.devidoCentavos === devidoCentavos)
}
