/*
 * Warns, before an import, about rows that resemble bills already recorded or fixed bills still to
 * be generated. It loads once the records for the span of months in the sheet, prepares lookups
 * from them, and then runs each row through `conferirDuplicidade`. It only reads, and leaves the
 * decision to the caller.
 */
import { onde } from '@nuvem/cliente/banco'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { conferirDuplicidade, procuradorDeParecidas } from '../pagar/lancar/conferirDuplicidade'
import { leitorDaEmpresaQueDeve } from '../recorrentes/empresaQueDeve'
import { contasPorLancarNoMes } from '../recorrentes/mesesDaContaFixa'
import { contaDaLinha, type LinhaComDestino } from './criarTitulos'

/** As linhas que parecem contas que já se lançaram, ou que se vão lançar sozinhas. A que já se importou não entra de novo, e não se diz. */
export async function avisosDoQueJaExiste(linhas: readonly LinhaComDestino[]): Promise<string[]> {
  // Written as year and month, these sort in date order as plain text, so the first and last bound
  // both queries.
  const meses = linhas.map(({ linha }) => linha.vencimentoISO.slice(0, 7)).sort()
  if (!meses.length) return []
  const [vencem, lancadas, modelos, postos, contratos, clientes, empresas] = await Promise.all([
    lerUmaVez(
      'despesas',
      onde('dataVencimento', '>=', `${meses[0]}-01`),
      onde('dataVencimento', '<=', ultimoDiaDoMes(meses.at(-1)!)),
      onde('origem', '!=', ORIGEM_DA_PONTE),
    ),
    // O vencimento delas passa para o dia útil, que pode ser do mês seguinte.
    lerUmaVez('despesas', onde('competenciaFixa', '>=', meses[0]!), onde('competenciaFixa', '<=', meses.at(-1)!)),
    lerUmaVez('contas_fixas'),
    lerUmaVez('postos'),
    lerUmaVez('contratos'),
    lerUmaVez('clientes'),
    lerUmaVez('empresas'),
  ])
  // A bill may come back from both queries; the map by id keeps it once.
  const despesas = [...mapaPorId([...vencem, ...lancadas]).values()]
  const empresaDe = leitorDaEmpresaQueDeve({ postos, contratos, clientes, empresas })
  const importadas = new Set(despesas.map(({ importacao }) => importacao?.chave))
  const parecidasCom = procuradorDeParecidas(despesas)
  // Worked out once per distinct month. A month before the current one gets an empty list, so no
  // fixed bill is expected there.
  const porLancar = new Map(
    [...new Set(meses)].map((mes): [Mes, typeof modelos] => [
      mes,
      mes < hoje().slice(0, 7) ? [] : contasPorLancarNoMes(modelos, despesas, mes),
    ]),
  )
  return linhas.flatMap(uma => {
    const { linha, chave, valorCentavos, vencimentoISO } = uma.linha
    if (importadas.has(chave)) return []
    // Built by the same function as the import, so the comparison sees the fields that would be
    // recorded.
    const nova = { ...contaDaLinha(uma).campos, valorCentavos }
    return conferirDuplicidade({
      nova,
      existentes: parecidasCom(nova),
      modelosPorLancar: porLancar.get(vencimentoISO.slice(0, 7)),
      empresaDe,
    }).flatMap(({ tipo, texto }) => (tipo === 'anomalia' ? [] : `Linha ${linha}: ${texto}`))
  })
}
