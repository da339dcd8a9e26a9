import { iguais } from '@nuvem/comum/consulta'
import { LEMBRADOS_DA_EMPRESA } from '@/cadastro/empresas/lembrados'
import { vigenteNoDia } from '@/data/base/linhas'
import { type Dia, somarDias } from '@/data/calendario/dias'
import type { ValorDoContador } from '@/data/contador/valorDoContador'
import { escoposEmJogo, valoresDoDia } from '@/data/contador/vigencia'
import { type ComPassado, naData } from '@/data/passado/passado'
import { type EntradaDireta, entradasDoAlcance } from './camposDoRegistro'
import { camposParaOValor, lerCampo, type RegistroGerenciado } from './traducoes'

/** Os campos do contador de que a empresa guarda o que valiam em cada mês. */
export const CAMPOS_COM_MESES = entradasDoAlcance('empresas').filter(({ campo }) =>
  Object.hasOwn(LEMBRADOS_DA_EMPRESA.porMes, campo),
)

/**
 * O que gravar no campo, por esta ordem, para que cada mês da empresa diga o que está publicado para ele; nada, se já o diz.
 * `mudaram` são os valores, entre todos os dela, que se acabam de publicar ou de desfazer.
 */
export function mesesPorRefazer(
  empresa: RegistroGerenciado & ComPassado,
  entrada: EntradaDireta,
  valores: readonly ValorDoContador[],
  mudaram: readonly ValorDoContador[],
  hoje: Dia,
): { desde: Dia; valor: unknown }[] {
  const { campo, chave } = entrada
  const daChave = (um: ValorDoContador) => um.chave === chave && um.escopo.id === empresa.id
  const inicioDe = (quais: readonly ValorDoContador[]) => quais.map(({ vigencia }) => vigencia.inicio).sort()[0]
  const [dela, novidades] = [valores.filter(daChave), mudaram.filter(daChave)]
  const [primeiro, desde] = [inicioDe(dela), inicioDe(novidades)]
  if (!primeiro || !desde || desde > hoje) return []

  const era = (dia: Dia) => lerCampo(naData(empresa, dia), campo)
  const antesDoContador = era(somarDias(`${primeiro.slice(0, 7)}-01`, -1))
  function vale(dia: Dia): unknown {
    const publicado = valoresDoDia(dela, dia)(chave, escoposEmJogo(empresa.id))
    if (publicado) return camposParaOValor(entrada, naData(empresa, dia), publicado.valor)[campo] ?? era(dia)
    return novidades.some(um => um.situacao === 'desfeito' && vigenteNoDia(um, dia)) ? antesDoContador : era(dia)
  }
  const fins = [
    ...dela.map(({ vigencia }) => vigencia.fim),
    ...(empresa.anteriores ?? []).map(um => (um.campo === campo ? um.ate : null)),
  ]
  const viradas = [
    ...dela.map(({ vigencia }) => vigencia.inicio),
    ...fins.flatMap(fim => (fim ? somarDias(fim, 1) : [])),
  ]
  const meses = [...new Set([desde, ...viradas])]
    .filter(dia => dia >= desde && dia <= hoje)
    .sort()
    .map(dia => ({ desde: dia, valor: vale(dia) }))
  if (meses.every(({ desde: dia, valor }) => iguais(valor, era(dia)))) return []
  // Gravar o que o campo já vale hoje não muda mês nenhum: antes, leva um valor que ele teve nalgum destes.
  const outro = meses.map(({ desde: dia }) => era(dia)).find(valor => !iguais(valor, lerCampo(empresa, campo)))
  return outro === undefined ? meses : [{ desde, valor: outro }, ...meses]
}
