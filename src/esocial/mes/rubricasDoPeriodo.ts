import { codigoDoSistema } from '@/convencoes/rubricas/ligacoes/moverVerba'
import { type DadosDaRubrica, type RubricaDaEmpresa, soRubricas } from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { Mes } from '@/data/calendario/dias'
import { codigosDasVerbas } from '@/folha/contracheques/codigosDasVerbas'
import { rubricasPorVerba } from '@/folha/rubricasPorVerba'
import type { EventoEsocial } from '../tipos'
import { type Demonstrativo, type ItemDaFolha, mesDoPeriodo } from './periodo'

/** Um mês não espera o S-1010 de uma mudança que só vale depois dele. */
export const jaValiaEm =
  (mes: Mes) =>
  ({ entrada }: Pick<EventoEsocial, 'entrada'>): boolean =>
    String(entrada?.iniValid ?? '') <= mes

type RubricaDoItem = (item: Pick<ItemDaFolha, 'verba' | 'codRubr'>) => DadosDaRubrica | undefined

/** A rubrica de um item é a que saiu no contracheque; na falta dela, a ligada depois; por fim, a do padrão. */
export function leitorDasRubricas(tabela: readonly RubricaDaEmpresa[], empresaId: string) {
  const lidas = new Map<string, RubricaDoItem>()
  function ler(mes: string, fechadaEm: string): RubricaDoItem {
    const { porVerba, porCodigo } = rubricasPorVerba(soRubricas(tabela), mes)
    const emVigor = new Map([...porCodigo.values()].map(dados => [dados.codRubr, dados]))
    const noFechamento = codigosDasVerbas(tabela, empresaId, mes, fechadaEm)
    return ({ verba, codRubr }) =>
      emVigor.get(codRubr ?? noFechamento.get(verba) ?? porVerba.get(verba)?.codRubr ?? codigoDoSistema(verba))
  }
  return ({ perApur, fechadaEm }: Pick<Demonstrativo, 'perApur' | 'fechadaEm'>): RubricaDoItem => {
    const chave = `${perApur} ${fechadaEm}`
    if (!lidas.has(chave)) lidas.set(chave, ler(mesDoPeriodo(perApur), fechadaEm))
    return lidas.get(chave)!
  }
}
