import { iguais, valorNoCampo } from '@nuvem/comum/consulta'
import type { MapeamentoDeCampo, Traducao } from '@/data/contador/mapeamentos'
import { soDigitos } from '@/data/texto/basico'
import { decimal4 } from '@/data/texto/numeros'

export type RegistroGerenciado = { id: string; [campo: string]: unknown }

export const lerCampo = (registro: RegistroGerenciado, campo: string): unknown =>
  valorNoCampo({ id: registro.id, dados: registro }, campo) ?? null

export const ILEGIVEL = Symbol('ilegível')

interface Tradutor {
  /** Nulo apaga o campo. */
  paraOCampo: (valor: unknown) => unknown
  /** O que o registro diz hoje, na forma em que o contador publica. */
  doCampo?: (guardado: unknown, registro: RegistroGerenciado) => unknown
}

const igual = (valor: unknown) => valor
const semOMei = (valor: unknown) => (valor === 'mei' ? 'simples' : valor)

// No cadastro, o MEI é uma empresa do Simples com uma marca nos dados fiscais.
function regimeDaEmpresa(_: unknown, empresa: RegistroGerenciado): unknown {
  const regime = lerCampo(empresa, 'regimeTributario')
  const marcado = lerCampo(empresa, 'fiscal.regime')
  return regime === 'simples' && marcado === 'mei' ? 'mei' : regime
}

const TRADUTORES: Record<Traducao, Tradutor> = {
  campo: {
    paraOCampo: igual,
    doCampo: guardado => (typeof guardado === 'string' ? guardado.trim() || null : guardado),
  },
  digitos: { paraOCampo: igual, doCampo: guardado => soDigitos(String(guardado ?? '')) || null },
  percentual: {
    paraOCampo: valor => (valor === null ? null : Number(valor) / 10_000),
    doCampo: guardado => (guardado === null || guardado === '' ? null : (decimal4(guardado) ?? ILEGIVEL)),
  },
  sim_ou_nao: { paraOCampo: igual, doCampo: guardado => guardado === true },
  regime_da_empresa: { paraOCampo: semOMei, doCampo: regimeDaEmpresa },
  regime_da_proposta: { paraOCampo: semOMei, doCampo: igual },
  marca_do_mei: { paraOCampo: valor => (valor === 'mei' ? valor : null) },
  origem_da_aliquota: { paraOCampo: valor => (valor === null ? 'lei' : 'campo') },
}

/** Um campo que só acompanha outro, como a marca do MEI, não tem leitura própria. */
export const temLeitura = ({ traducao }: MapeamentoDeCampo): boolean => !!TRADUTORES[traducao].doCampo

export function valorNoRegistro(entrada: MapeamentoDeCampo, registro: RegistroGerenciado): unknown {
  const { campo, traducao, segueALei } = entrada
  const pelaLei =
    segueALei?.marca &&
    (lerCampo(registro, segueALei.marca) === true || lerCampo(registro, 'retencoes.pccPela') === 'lei')
  return pelaLei ? null : (TRADUTORES[traducao].doCampo?.(lerCampo(registro, campo), registro) ?? null)
}

/** O que gravar, por caminho, para que o registro diga o valor; vazio quando já o diz, ainda que escrito de outro jeito. */
export function camposParaOValor(
  entrada: MapeamentoDeCampo,
  registro: RegistroGerenciado,
  valor: unknown,
): Record<string, unknown> {
  const { campo, traducao, segueALei } = entrada
  const alvo = TRADUTORES[traducao].paraOCampo(valor)
  const noRegistro = temLeitura(entrada) ? valorNoRegistro(entrada, registro) : ILEGIVEL
  if (!segueALei && noRegistro !== ILEGIVEL && iguais(noRegistro, valor)) return {}
  if (traducao === 'origem_da_aliquota' && lerCampo(registro, campo) === null) return {}
  const alvos: [string, unknown][] = [[campo, alvo ?? (segueALei?.vazio === 'zero' ? 0 : null)]]
  if (segueALei?.marca) alvos.push([segueALei.marca, valor === null || null])
  return Object.fromEntries(alvos.filter(([caminho, novo]) => !iguais(lerCampo(registro, caminho), novo)))
}
