import type { AcessoDoContador } from '../tipos'
import { ehResponsavel, nomeDoContador, quemAtende, vinculoValeEm } from './vinculo'

const comOPerfil = (vinculo: AcessoDoContador): string =>
  `${nomeDoContador(vinculo)} (${ehResponsavel(vinculo) ? 'responsável' : 'assistente'})`

/** Quando um escritório sai, não basta encerrar o acesso do responsável. Vazio: mais ninguém entra nas empresas dele. */
export function quemContinuaAEntrar(
  vinculos: readonly AcessoDoContador[],
  encerrado: AcessoDoContador,
  ms: number,
): string {
  if (!ehResponsavel(encerrado)) return ''
  const { id, empresas } = encerrado
  const ficam = vinculos.filter(um => um.id !== id && empresas.some(empresa => quemAtende([um], empresa, ms).length))
  const nomes = ficam.map(comOPerfil).join(', ')
  if (!nomes) return ''
  return ficam.length > 1
    ? `Continuam a entrar: ${nomes}. Se são do mesmo escritório, encerre também o acesso deles.`
    : `Continua a entrar: ${nomes}. Se é do mesmo escritório, encerre também o acesso dele.`
}

/** Desligar a Central não encerra os acessos: ligada de novo, voltam todos. */
export function quemVoltaAEntrar(vinculos: readonly AcessoDoContador[], ms: number): string {
  const voltam = vinculos.filter(um => vinculoValeEm(um, ms))
  if (!voltam.length) return ''
  const verbo = voltam.length > 1 ? 'Voltam' : 'Volta'
  return `${verbo} a entrar: ${voltam.map(comOPerfil).join(', ')}. Encerre antes o acesso de quem já não atende a empresa.`
}
