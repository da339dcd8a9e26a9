/*
 * Works out each person's 13º for a year from in-memory lists, applying to them the same search
 * filters that buscasDoDecimo defines by collection. The filtered lists, the daily-rate entries
 * and the conventions form the records given to apuradorDoDecimo, whose function then runs once
 * per person. Only people with a 13º in that year are kept, sorted by name.
 */
import { passaNosFiltros } from '@nuvem/comum/consulta'
import type { BaseParaCalculo } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import type { Acervo } from '@/data/demonstracao/partes'
import { compararTexto } from '@/data/texto/basico'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Extra } from '@/escalas/tipos'
import { reunirDiarias } from '@/ponto/frequencia/diariasReunidas'
import type { Batida } from '@/ponto/tipos'
import { apuradorDoDecimo, buscasDoDecimo, type RegistrosDoDecimo, temDecimoNoAno } from './apuracao'
import type { PessoaDoDecimo } from './itensDoDecimo'

/** A apuração tirada de listas soltas, sem banco: a da demonstração e das medidas. */
export function decimoDoAcervo(acervo: Acervo, ano: number, hoje: Dia, baseLegal: BaseParaCalculo): PessoaDoDecimo[] {
  const listas = Object.entries(buscasDoDecimo(ano)).map(([nome, { colecao, filtros }]) => [
    nome,
    acervo(colecao).filter(dados => passaNosFiltros(filtros, { id: dados.id, dados })),
  ])
  const registros = {
    ...Object.fromEntries(listas),
    diarias: reunirDiarias(acervo<Extra>('extras')),
    biblioteca: acervo('convencoes'),
  } as RegistrosDoDecimo
  const apurar = apuradorDoDecimo(registros, ano, hoje, baseLegal)
  // Punches are grouped by person once, before the loop, and include 1 and 2 January of the
  // following year. The dates are ISO text, so comparing them as strings follows the calendar.
  const batidas = porPessoa(acervo<Batida>('pontos').filter(({ data }) => data < `${ano + 1}-01-03`))
  return registros.funcionarios
    .filter(ficha => temDecimoNoAno(ficha, ano))
    .sort((a, b) => compararTexto(a.nome, b.nome))
    .map(func => ({ ...apurar(func, batidas.get(func.id)), func }))
}
