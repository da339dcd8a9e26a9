import { corrigirMudancaDeContrato } from '@/cadastro/contrato/corrigirMudanca'
import { type PedidoDeMudanca, registrarMudancaDeContrato } from '@/cadastro/contrato/registrarMudanca'
import {
  type MudancaLida,
  mexeEm,
  mudancasDoCampo,
  mudancasOrdenadas,
  valeDesde,
} from '@/cadastro/contrato/vigenciaContratual'
import type { Funcionario } from '@/cadastro/tipos'
import { ehAprendiz } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { diaBr } from '@/data/calendario/textos'
import type { Instrumento, VersaoDoInstrumento } from '../../instrumentos'
import type { Cadastros } from '../cadastros'
import { comecoDoReajuste, degrausDoReajuste } from './degrausDoReajuste'

export interface LinhaDoReajuste {
  id: string
  nome: string
  cargo: string
  situacao: 'entra' | 'sem-mudanca' | 'travada'
  atualCentavos: number
  novoCentavos: number
  /** O piso da tabela ficou acima do salário com o percentual. */
  peloPiso: boolean
  pedido: PedidoDeMudanca | null
  /** Quando não é desde o começo da versão: a admissão, o último aumento, ou o dia em que ela passou a mandar pagar isto. */
  soDesde: Dia | null
  /** O dia do reajuste que esta versão já deu, e de que só se troca o valor: as datas ficam. */
  corrige: Dia | null
  trava: string | null
}

/** As mudanças de contrato da ficha, com a que a linha propõe. */
export function mudancasComOReajuste(ficha: Funcionario, { pedido, corrige }: LinhaDoReajuste, hoje: Dia) {
  if (!pedido) return ficha.vigenciasContratuais
  const mudanca = corrige
    ? corrigirMudancaDeContrato(ficha, pedido.novo)
    : registrarMudancaDeContrato(ficha, pedido, { em: hoje }, hoje)
  return (mudanca.ok && mudanca.lista) || ficha.vigenciasContratuais
}

const acabou = ({ vigenteAte }: VersaoDoInstrumento, hoje: Dia): boolean => vigenteAte < hoje

/** A mais recente que já começou; sem nenhuma, a próxima. A que acabou só se mostra enquanto não há outra. */
export function versaoDoReajuste({ versoes = [] }: Instrumento, hoje: Dia): VersaoDoInstrumento | null {
  const comReajuste = versoes
    .filter(
      ({ situacao, clausulas }) =>
        situacao === 'ativa' && (clausulas?.reajuste?.percentual || clausulas?.bibliotecaConvencaoId),
    )
    .sort((a, b) => a.vigenteDe.localeCompare(b.vigenteDe))
  const porAcabar = comReajuste.filter(versao => !acabou(versao, hoje))
  return porAcabar.findLast(({ vigenteDe }) => vigenteDe <= hoje) ?? porAcabar[0] ?? comReajuste.at(-1) ?? null
}

export const aumentosNaVigencia = (ficha: Funcionario, { vigenteDe }: VersaoDoInstrumento): MudancaLida[] =>
  mudancasDoCampo(ficha, 'salarioCentavos').filter(mudanca => valeDesde(mudanca, 'salarioCentavos') >= vigenteDe)

const ehDissidio = ({ motivo }: MudancaLida): boolean => motivo === 'dissidio'

/** O da prévia diz de que instrumento é. */
const ehDissidioDe = (mudanca: MudancaLida, { nome }: Instrumento): boolean =>
  ehDissidio(mudanca) && mudanca.motivoTexto === nome.trim()

/** Quem o lançou na ficha decidiu quanto era e desde quando; o que outro instrumento deu é um adiantamento como os outros. */
export const temDissidioDaFicha = (aumentos: readonly MudancaLida[], { regua }: Cadastros): boolean =>
  aumentos.some(mudanca => ehDissidio(mudanca) && !regua.instrumentos.some(um => ehDissidioDe(mudanca, um)))

function porQueNadaMuda(
  { admissao }: Funcionario,
  aumentos: readonly MudancaLida[],
  { vigenteDe }: VersaoDoInstrumento,
): string | null {
  const dissidio = aumentos.find(ehDissidio)
  if (dissidio) return `Já tem o reajuste desta versão, registrado em ${diaBr(dissidio.aPartirDe)}.`
  if (admissao && admissao >= vigenteDe)
    return `Admissão em ${diaBr(admissao)}, já na vigência da versão: vale o salário contratado, que se corrige na ficha.`
  return aumentos[0]
    ? `O salário mudou em ${diaBr(aumentos[0].aPartirDe)}, já na vigência da versão: registre o reajuste na ficha.`
    : null
}

/** O maior entre o salário de hoje, o da véspera com o percentual e o piso; nunca um corte. Nulo para quem a versão não alcança. */
export function calculadoraDoReajuste(cadastros: Cadastros, instrumento: Instrumento, versao: VersaoDoInstrumento) {
  const { hoje } = cadastros
  const { vigenteDe, vigenteAte } = versao
  const degrausDe = degrausDoReajuste(cadastros, instrumento, versao)

  function travaDaFicha(ficha: Funcionario, aumentos: readonly MudancaLida[]): string | null {
    if (vigenteDe > hoje) return `A versão só começa em ${diaBr(vigenteDe)}: registre a partir desse dia.`
    if (acabou(versao, hoje)) return `A versão acabou em ${diaBr(vigenteAte)}: cadastre a nova, e o reajuste sai dela.`
    if (!ficha.salarioCentavos) return 'A ficha está sem salário.'
    if (ehAprendiz(ficha)) return 'Aprendiz: o salário segue a hora do salário mínimo. Registre na ficha.'
    return temDissidioDaFicha(aumentos, cadastros) ? porQueNadaMuda(ficha, aumentos, versao) : null
  }

  /** Duas mudanças do mesmo dia viram uma só, e a outra perderia o motivo e a data de efeito. */
  function travaDeHoje(ficha: Funcionario, pedido: PedidoDeMudanca): string | null {
    if (ficha.vigenciasContratuais?.some(({ aPartirDe }) => aPartirDe === hoje))
      return 'A ficha já tem outra mudança de contrato hoje: registre o reajuste amanhã.'
    const ensaio = registrarMudancaDeContrato(ficha, pedido, { em: hoje }, hoje)
    return ensaio.ok ? null : ensaio.erro
  }

  return (ficha: Funcionario): LinhaDoReajuste | null => {
    const degraus = degrausDe(ficha)
    const agora = degraus.at(-1)
    if (!agora?.alcanca) return null
    const { id, nome, cargo = '', salarioCentavos: atualCentavos = 0 } = ficha
    const deFora = {
      id,
      nome,
      cargo,
      atualCentavos,
      novoCentavos: atualCentavos,
      peloPiso: false,
      soDesde: null,
      corrige: null,
    }
    const travar = (trava: string | null): LinhaDoReajuste => ({
      ...deFora,
      situacao: trava ? 'travada' : 'sem-mudanca',
      pedido: null,
      trava,
    })
    const aumentos = aumentosNaVigencia(ficha, versao)
    const trava = travaDaFicha(ficha, aumentos)
    if (trava) return travar(trava)
    const comeco = comecoDoReajuste(ficha, degraus)
    if (!comeco) return travar(agora.comPercentual ? porQueNadaMuda(ficha, aumentos, versao) : null)

    const { desde, devidoCentavos: novoCentavos, peloPiso } = comeco
    const ultima = mudancasOrdenadas(ficha.vigenciasContratuais).at(-1)
    const jaDado = ultima && ehDissidioDe(ultima, instrumento) && mexeEm(ultima, 'salarioCentavos') ? ultima : null
    const corrige = jaDado && valeDesde(jaDado, 'salarioCentavos') === desde ? jaDado.aPartirDe : null
    const pedido: PedidoDeMudanca = {
      motivo: 'dissidio',
      motivoTexto: instrumento.nome,
      aPartirDe: hoje,
      dtEf: hoje > desde ? desde : null,
      desdeOComeco: true,
      novo: { salarioCentavos: novoCentavos },
    }
    const naFicha = corrige ? null : travaDeHoje(ficha, pedido)
    if (naFicha) return travar(naFicha)
    const soDesde = desde > vigenteDe ? desde : null
    return { ...deFora, situacao: 'entra', novoCentavos, peloPiso, pedido, soDesde, corrige, trava: null }
  }
}
