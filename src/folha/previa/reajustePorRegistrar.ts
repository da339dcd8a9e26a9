import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { calculadoraDoReajuste, versaoDoReajuste } from '@/convencoes/sindicatos/reajuste/linhasDoReajuste'
import { type Dia, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaNoFuso, paraMs } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { lotacaoAtivaPorPessoa } from '@/escalas/jornada/lotacao'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { Conferencias } from './conferencias/conferencia'

/** Se a "Prévia do reajuste" de algum instrumento, numa versão que já valia no dia, ainda subiria o salário pelo percentual. */
function esperaOReajuste({ registros, hoje, escalas }: ContextoDaFolha, dia: Dia) {
  const comecaram = registros.instrumentos.flatMap(instrumento => {
    const versao = instrumento.apagada ? null : versaoDoReajuste(instrumento, hoje)
    return versao?.clausulas?.reajuste?.percentual && versao.vigenteDe <= dia ? { instrumento, versao } : []
  })
  if (!comecaram.length) return null
  const { sindicatos, instrumentos, biblioteca: convencoes, funcionarios: pessoas, empresas } = registros
  const cadastros = {
    hoje,
    config: { ...PARAMETROS_DO_DP_PADRAO, ...registros.config[0] },
    regua: { sindicatos, instrumentos },
    convencoes,
    empresas,
    pessoas,
    postos: mapaPorId(registros.postos),
    lotacoes: lotacaoAtivaPorPessoa(registros.escalas),
    todasAsLotacoes: escalas,
  }
  const reajustes = comecaram.map(({ instrumento, versao }) => ({
    desde: versao.vigenteDe,
    calcular: calculadoraDoReajuste(cadastros, instrumento, versao),
  }))
  return (ficha: Funcionario) =>
    reajustes.some(({ desde, calcular }) => {
      // O salário de quem se cadastrou depois do reajuste já pode vir com ele, do sistema de antes.
      if (diaNoFuso(paraMs(ficha.criadoEm)) >= desde) return false
      const linha = calcular(ficha)
      return linha?.situacao === 'entra' && !linha.peloPiso
    })
}

/** Digitar o percentual na convenção não sobe o salário de ninguém: alguém tem de o registrar. */
export const doReajuste: Conferencias = contexto => {
  const espera = esperaOReajuste(contexto, ultimoDiaDoMes(contexto.competencia))
  if (!espera) return []
  // A ficha de agora, com o que já se registrou depois do mês.
  const fichas = mapaPorId(contexto.registros.funcionarios)
  return [
    {
      nivel: 'ressalva',
      chave: 'reajuste-por-registrar',
      caso({ func }) {
        const ficha = fichas.get(func.id)
        return ficha && estaAtivaEm(ficha, contexto.hoje) && espera(ficha)
      },
      oQue: 'com o reajuste da convenção por registrar: em Sindicatos e Convenções, abra a "Prévia do reajuste"',
    },
  ]
}
