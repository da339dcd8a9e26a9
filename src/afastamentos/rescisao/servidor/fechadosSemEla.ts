/*
 * Builds the warning that names the closed payrolls and 13th-salary runs a person was left out of.
 * Closings are read from the month or year of departure onwards, those holding a valid line for
 * the person are dropped, and the rest are narrowed by state, company, closing day and the new
 * departure. What remains becomes a single sentence, or an empty list.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { LinhaGuardada } from '@nuvem/comum/linhas'
import { empresaNoMes } from '@/cadastro/contrato/empresaDeOrigem'
import type { Funcionario } from '@/cadastro/tipos'
import type { Dia, Mes } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { DECIMO_COM_LINHAS, type DecimoFechado, type LinhaDoDecimoFechado } from '@/folha/decimo/decimoFechado'
import { type CabecalhoDaFolha, FOLHA_COM_LINHAS } from '@/folha/folhaFechada'
import type { MesaDoDp } from './confirmacaoEmVigor'

type Fechamento = Pick<DecimoFechado, 'id' | 'empresaId' | 'fechadaEm'> & { linhasGuardadas?: { versao: string } }

/** Os fechamentos em que a pessoa não tem linha. */
async function fechadosSemEla<F extends Fechamento>(
  { t, raiz, funcionarioId }: MesaDoDp,
  { colecao, linhas }: { colecao: string; linhas: string },
  desde: Filtro,
): Promise<F[]> {
  const fechados = await t.buscar<F>(`${raiz}/${colecao}`, { filtros: [desde] })
  const dela = await t.buscar<LinhaGuardada<Partial<LinhaDoDecimoFechado>>>(`${raiz}/${linhas}`, {
    filtros: [['funcionarioId', '==', funcionarioId], desde],
  })
  // A line only counts if its version is the one the closing now points to, so lines left from
  // another version don't hide an absence. A line marked `jaTinhaSaido` counts as absence too.
  return fechados.filter(
    ({ id, linhasGuardadas }) =>
      !dela.some(
        ({ registroId, versao, linha }) =>
          registroId === id && versao === linhasGuardadas?.versao && !linha.jaTinhaSaido,
      ),
  )
}

/**
 * O que fechou enquanto a pessoa estava desligada não lhe paga nada. Com a saída adiada, o mês e o ano da nova são do termo
 * refeito; os que ficaram para trás, só das folhas.
 */
export async function avisoDoQueFechouSemEla(
  mesa: MesaDoDp,
  ficha: Funcionario,
  dtDeslig: Dia,
  novaSaida = '9999-12-31',
): Promise<string[]> {
  const saida = dtDeslig.slice(0, 7)
  const folhas = await fechadosSemEla<CabecalhoDaFolha & Fechamento>(mesa, FOLHA_COM_LINHAS, [
    'competencia',
    '>=',
    saida,
  ])
  const decimos = await fechadosSemEla<DecimoFechado>(mesa, DECIMO_COM_LINHAS, ['ano', '>=', Number(saida.slice(0, 4))])
  // A closing without a company covers everyone; otherwise it must match the person's company in
  // that month, which for a 13th is taken as December.
  const eDela = ({ empresaId, fechadaEm }: Fechamento, mes: Mes) =>
    fechadaEm > dtDeslig && (!empresaId || empresaId === empresaNoMes(ficha, mes))
  // The upper limit is exclusive: with a new departure on 2024-05-20, April's payroll can be
  // listed but May's cannot, nor the 2024 13th. The default date leaves both practically open.
  const semEla = [
    ...folhas
      .filter(
        folha => folha.competencia < novaSaida.slice(0, 7) && !folha.reabertaEm && eDela(folha, folha.competencia),
      )
      .map(({ competencia }) => `a folha de ${mesBr(competencia)}`),
    ...decimos
      .filter(
        decimo =>
          decimo.ano < Number(novaSaida.slice(0, 4)) &&
          decimo.situacao === 'fechada' &&
          eDela(decimo, `${decimo.ano}-12`),
      )
      .map(({ ano }) => `o 13º de ${ano}`),
  ]
  return semEla.length
    ? [`Já fechou sem esta pessoa ${emLista([...new Set(semEla)].sort())}: reabra para lhe pagar.`]
    : []
}
