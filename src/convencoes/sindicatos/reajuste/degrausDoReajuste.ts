import { chaveDoNome } from '@/cadastro/cargos/nomeDeCargo'
import { fichaNaData, mudancasDoCampo, mudancasOrdenadas, valeDesde } from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import { ehAprendiz, ehEmpregado } from '@/cadastro/vinculo'
import { type Dia, proximaCompetencia, somarDias } from '@/data/calendario/dias'
import { criarMemoria } from '@/data/empresa/criarMemoria'
import type { ComPassado } from '@/data/passado/passado'
import { aplicarAliquota } from '@/data/texto/numeros'
import { jornadasAnterioresValidas } from '@/escalas/jornada/jornadaPorData'
import type { Posto } from '@/escalas/tipos'
import type { Instrumento, VersaoDoInstrumento } from '../../instrumentos'
import { parteDoPiso, pisoDaPessoa } from '../../pisosDaFolha'
import { daBiblioteca } from '../../regua/biblioteca'
import { regrasNaData } from '../../regua/chaves'
import { clausulasEfetivas } from '../../regua/clausulasEfetivas'
import { comOCadastroDoDia } from '../../regua/comOCadastroDoDia'
import { enquadrarPessoa, pedidoDaPessoa } from '../../regua/enquadrarPessoa'
import { casoNaRegua } from '../../regua/reguaDaPessoa'
import { type Cadastros, horasNoDia, postoDaLotacao } from '../cadastros'

const SALARIO = 'salarioCentavos'

interface Alcance {
  percentual: number
  pisoCentavos: number
}

interface PessoaNoDia {
  desde: Dia
  contrato: Funcionario
  posto: Posto | null
  parte: number
}

/** O que a pessoa recebe deste instrumento: com as somas ligadas, o percentual e a tabela podem vir de outro. */
function alcanceNaPessoa(
  cadastros: Cadastros,
  instrumentoId: string,
  data: Dia,
  { desde, contrato, posto, parte }: PessoaNoDia,
): Alcance | null {
  const { convencoes, hoje } = cadastros
  const regras = regrasNaData(cadastros.config, data)
  function enquadrarComoEm(dia: Dia, naVigenciaDe: Dia) {
    const { config, regua } = comOCadastroDoDia(cadastros, dia)
    const pedido = { ...pedidoDaPessoa(regua, contrato, posto), ...regras, data: naVigenciaDe }
    return enquadrarPessoa({ ...pedido, funcoes: config.cargos, enquadramentoDeHoje: config })
  }
  const deEntao = enquadrarComoEm(desde, desde)
  // Quem não seguia nenhuma não deixou outra por esta: só se registrou tarde que a seguia.
  const r = deEntao.instrumento ? deEntao : enquadrarComoEm(hoje, data)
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
  const fontes = { ...cadastros, competencia: desde.slice(0, 7) }
  const piso = comTabela ? pisoDaPessoa(fontes, contrato, posto, emVigor, parte) : null
  return { percentual: Math.max(0, percentual), pisoCentavos: piso?.centavos ?? 0 }
}

/** Do dia em que começa até o degrau seguinte, o contrato e o posto que a pessoa tinha, e o salário que a versão manda pagar. */
export interface DegrauDoReajuste {
  desde: Dia
  contrato: Funcionario
  posto: Posto | null
  salarioCentavos: number
  /** Zero nos dias em que a versão não a alcança. */
  devidoCentavos: number
  alcanca: boolean
  peloPiso: boolean
  comPercentual: boolean
}

const viradasDe = ({ anteriores = [] }: ComPassado, campo: string): Dia[] =>
  anteriores.flatMap(anterior => (anterior.campo === campo ? somarDias(anterior.ate, 1) : []))

/** Os dias em que alguém da categoria pode ter passado a seguir outra convenção ou acordo, sem nada ter mudado na ficha. */
function viradasDeQuemSegue({ regua, config }: Cadastros, { categoria }: Instrumento): Dia[] {
  const daCategoria = regua.instrumentos.filter(outro => chaveDoNome(outro.categoria) === chaveDoNome(categoria))
  return [
    ...daCategoria.flatMap(um =>
      ['empresaIds', 'anexos', 'postosQueEscolheram', 'apagada'].flatMap(campo => viradasDe(um, campo)),
    ),
    ...daCategoria.flatMap(({ versoes = [] }) =>
      versoes.flatMap(({ vigenteDe, vigenteAte }) => [vigenteDe, somarDias(vigenteAte, 1)]),
    ),
    ...config.cargos.flatMap(um =>
      ['categoriaSindical', 'categoriaDiferenciada', 'categoriaPorEmpresa'].flatMap(campo => viradasDe(um, campo)),
    ),
  ]
}

/**
 * A vigência da versão na ficha de alguém, dividida nos dias em que o contrato, a empresa, o posto, o piso ou a convenção que
 * seguia mudaram; vazia para quem ela nunca alcançou. O percentual é sobre o salário da véspera: o que se deu depois adiantou-o,
 * e quem entrou depois só tem o piso.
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
  const deTodos = [...new Set([...pisosNovos, ...viradasDeQuemSegue(cadastros, instrumento)])]
  const lembrar = criarMemoria<Alcance | null>()

  function noDia(ficha: Funcionario, desde: Dia) {
    const enquadramentoSindical = ficha.enquadramentoSindical?.filter(excecao => excecao.desde <= desde)
    const contrato = { ...fichaNaData(ficha, desde), enquadramentoSindical }
    const posto = postoDaLotacao(cadastros, ficha.id, desde)
    const parte = parteDoPiso(contrato, horasNoDia(cadastros, contrato, desde))
    const caso = `${casoNaRegua(contrato, posto?.id, data)}\n${desde}\n${parte}`
    const alcance = ehEmpregado(contrato)
      ? lembrar(caso, () => alcanceNaPessoa(comAVersao, instrumento.id, data, { desde, contrato, posto, parte }))
      : null
    return { desde, contrato, posto, alcance }
  }

  function degrau({ alcance, ...doDia }: ReturnType<typeof noDia>, salarioDaVespera: number): DegrauDoReajuste {
    const { percentual, pisoCentavos } = alcance ?? { percentual: 0, pisoCentavos: 0 }
    const salarioCentavos = doDia.contrato.salarioCentavos ?? 0
    // O salário que desceu é de um contrato com menos horas: o percentual do anterior não serve para ele.
    const base = alcance && salarioDaVespera <= salarioCentavos ? salarioDaVespera : 0
    const reajustado = base + (aplicarAliquota(base, Math.round(percentual * 10_000), 'metade_para_cima') ?? 0)
    return {
      ...doDia,
      salarioCentavos,
      devidoCentavos: Math.max(reajustado, pisoCentavos),
      alcanca: !!alcance,
      peloPiso: pisoCentavos > reajustado,
      comPercentual: percentual > 0,
    }
  }

  return (ficha: Funcionario): DegrauDoReajuste[] => {
    if (!ehEmpregado(ficha)) return []
    const { admissao = '', empresasAnteriores = [], enquadramentoSindical = [] } = ficha
    const lotacao = cadastros.lotacoes.get(ficha.id)
    const inicio = [admissao, vigenteDe].sort()[1]!
    const viradas = [
      ...mudancasOrdenadas(ficha.vigenciasContratuais).flatMap(um => [um.aPartirDe, valeDesde(um, SALARIO)]),
      ...empresasAnteriores.map(({ ate }) => `${proximaCompetencia(ate)}-01`),
      ...viradasDe(ficha, 'vinculo'),
      ...viradasDe(lotacao ?? {}, 'postoId'),
      ...jornadasAnterioresValidas(lotacao?.jornadasAnteriores).map(({ ate }) => somarDias(ate, 1)),
      ...enquadramentoSindical.map(({ desde }) => desde),
      ...deTodos,
    ]
    const depois = viradas.filter(dia => dia > inicio && dia <= data).sort()
    const dias = [...new Set([inicio, ...depois])].map(dia => noDia(ficha, dia))
    if (!dias.some(({ alcance }) => alcance)) return []
    const vespera = fichaNaData(ficha, somarDias(vigenteDe, -1))
    const comPercentual = admissao < vigenteDe && ehEmpregado(vespera) && !ehAprendiz(vespera)
    return dias.map(dia => degrau(dia, (comPercentual && vespera.salarioCentavos) || 0))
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
  const outroDevido = degraus.findLastIndex(degrau => degrau.devidoCentavos !== devidoCentavos)
  return degraus.slice(outroDevido + 1).find(degrau => degrau.desde >= desde)
}
