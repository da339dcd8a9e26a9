/*
 * Loads, month by month, what provaDoDobro needs and exposes the outcome as a map from row id to
 * proof. Months are read in parallel, and one failed read fails the whole load.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { agruparPor } from '@/data/empresa/agruparPor'
import { lerComLinhas } from '@/data/leituras/comLinhas'
import { lerComValores, lerUmaVez } from '@/data/leituras/umaVez'
import { useLeitura } from '@/data/leituras/useLeitura'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import { idsVtVrDoPosto, type LinhaEmDobro, provaDoDobro } from './limpezaBeneficiosEmDobro'

async function provasDoMes(mes: string, linhas: readonly LinhaEmDobro[]) {
  const ids = linhas.flatMap(({ postoId }) => idsVtVrDoPosto(mes, postoId))
  // Payrolls are filtered by month alone, so those of every company returned take part;
  // provaDoDobro narrows them by posto.
  const [cabecalhos, contas] = await Promise.all([
    lerUmaVez<CabecalhoDaFolha>(FOLHA_COM_LINHAS.colecao, onde('competencia', '==', mes)),
    lerComValores('despesas', CAMPO_ID, ids),
  ])
  const lidas = await Promise.all(cabecalhos.map(({ id }) => lerComLinhas(FOLHA_COM_LINHAS, id)))
  // A payroll that comes back empty is left out, so it isn't taken for one with zero vale.
  const fechadas = lidas.filter(folha => !!folha)
  const irmas = new Map(contas.map(({ id, valorCentavos }) => [id, valorCentavos]))
  return linhas.map(linha => [linha.id, provaDoDobro({ linha, fechadas, irmas })] as const)
}

export function useProvasDoDobro(linhas: readonly LinhaEmDobro[]) {
  const { atual } = useLeitura('provas', async () => {
    const meses = agruparPor(linhas, ({ competencia }) => competencia)
    return new Map((await Promise.all([...meses].map(([mes, doMes]) => provasDoMes(mes, doMes)))).flat())
  })
  // Both are undefined until useLeitura has something to give.
  return { provas: atual?.valor, erro: atual?.erro }
}
