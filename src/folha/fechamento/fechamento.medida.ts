/*
 * Hands medirCrescimento the work of closing one month, from the plan to the documents that would
 * be stored. The context is prepared first, and the returned function then plans, calculates, runs
 * the checkup and splits the lines, without writing anything.
 */
import { DIA_DAS_MEDIDAS, medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import type { Medir } from '@ferramentas/medidas/medida'
import { separarLinhas } from '@nuvem/comum/linhas'
import { mesAnterior } from '@/data/calendario/dias'
import { calcularMesDeUmaVez } from '../calculo/calcularMes'
import { contextoDoAcervo } from '../calculo/contextoDoAcervo'
import { FOLHA_COM_LINHAS } from '../folhaFechada'
import { checkupDoMes } from '../previa/checkupDoMes'
import { assinaturaDasLinhas, corpoDoFechamento, linhaAFechar, planoDoFechamento } from './planoDoFechamento'

export const medir: Medir = () =>
  medirCrescimento('fechar um mês, da conta aos documentos a gravar', acervo => {
    const competencia = mesAnterior(DIA_DAS_MEDIDAS.slice(0, 7))
    // Built outside the returned function, so running that function does not build the context
    // again.
    const contexto = contextoDoAcervo(acervo, { competencia, empresaId: null, hoje: DIA_DAS_MEDIDAS })
    return async () => {
      const plano = planoDoFechamento(contexto)
      const mes = calcularMesDeUmaVez(contexto)
      const { ressalvas } = await checkupDoMes(contexto, mes)
      const linhas = mes.pessoas.map(pessoa => linhaAFechar(plano, pessoa))
      const corpo = corpoDoFechamento(plano, linhas, { por: 'DP', em: DIA_DAS_MEDIDAS, ressalvas })
      // Serialising both the signature and the documents makes the result depend on each of them.
      return JSON.stringify([assinaturaDasLinhas(linhas), separarLinhas(FOLHA_COM_LINHAS, plano.id, corpo, 'medida')])
    }
  })
