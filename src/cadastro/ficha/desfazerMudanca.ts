import { desdeQuandoVale } from '@/data/passado/passado'
import { emLista } from '@/data/texto/basico'
import { desfazerUltimaMudanca } from '../contrato/registrarMudanca'
import { ADICIONAIS_DA_FUNCAO } from '../lembrados'
import type { Funcionario } from '../tipos'
import { rotuloDoCampoDaFicha } from './rotulosDoHistorico'
import type { MudancaDoRegistro } from './tipos'

/**
 * O que gravar para a última mudança do contrato nunca ter havido: os termos que ela trocou, e os adicionais que mudaram com ela. Quem
 * volta a vigilante volta a ter a periculosidade.
 */
export function mudancaPorDesfazer(ficha: Funcionario) {
  const volta = desfazerUltimaMudanca(ficha)
  if (!volta) return null
  const { lista, restaura, desfeita } = volta
  const { aPartirDe } = desfeita
  const comEla = ADICIONAIS_DA_FUNCAO.filter(campo => desdeQuandoVale(ficha, campo) === aPartirDe)
  const eram = comEla.map(campo => [campo, ficha.anteriores!.findLast(um => um.campo === campo)!.valor])
  const registro: MudancaDoRegistro = {
    vigenciasContratuais: lista,
    ...('salarioCentavos' in restaura && { salarioCentavos: restaura.salarioCentavos || null }),
    ...('cargo' in restaura && { cargo: restaura.cargo || '' }),
    ...('jornada' in restaura && { esocial: { ...ficha.esocial, jornada: restaura.jornada || null } }),
    ...(comEla.length && { ...Object.fromEntries(eram), valeDesde: aPartirDe }),
  }
  const tambem = emLista(comEla.map(campo => rotuloDoCampoDaFicha(campo).rotulo))
  return {
    aPartirDe,
    registro,
    oQueVolta: `O salário, o cargo ou a jornada que ela trocou voltam ao que eram antes${tambem && `, e com eles o que mudou no mesmo dia: ${tambem}`}.`,
  }
}
