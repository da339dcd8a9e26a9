/*
 * Indexes the personnel records once and returns functions that answer, for a person and a month,
 * what the payroll estimate and the benefit purchase ask. The lists are grouped by employee, and
 * posts and risks are mapped by id. The returned functions share these maps by closure, so they
 * answer from the records as grouped at that moment; after a change in the lists, the board has to
 * be built again.
 */
import type { Ferias } from '@/afastamentos/tipos'
import { leitorDaEmpresa } from '@/cadastro/empresas/leitorDaEmpresa'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { BaseParaCalculo } from '@/data/base/linhas'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { lotacaoDoMes, postoPorDia, postosDoDia } from '@/escalas/jornada/lotacaoNoPeriodo'
import { postoDeCadaDia } from '@/escalas/jornada/postoDeCadaDia'
import type { EscalaZerada, Lotacao, Posto, RiscoDoPosto } from '@/escalas/tipos'
import { leitorDoRisco } from '@/folha/adicionais/riscoDaPessoa'
import type { LancamentoDaPrevia } from '@/folha/lancamentos/tipos'

export interface RegistrosDoPessoal {
  config: ParametrosDoDp
  empresas: readonly Empresa[]
  funcionarios: readonly Funcionario[]
  ferias: readonly Ferias[]
  escalas: readonly Lotacao[]
  zeradas: readonly EscalaZerada[]
  postos: readonly Posto[]
  riscos: readonly RiscoDoPosto[]
  /** Da folha, só os que repetem. */
  lancamentos: readonly LancamentoDaPrevia[]
}

/** Onde cada pessoa está em cada mês, sem procurar numa lista a cada pergunta. */
export function quadroDePessoal(registros: RegistrosDoPessoal, baseLegal: BaseParaCalculo) {
  const escalas = agruparPor(registros.escalas, ({ funcionarioId }) => funcionarioId)
  const zeradas = agruparPor(registros.zeradas, ({ funcionarioId }) => funcionarioId)
  const ferias = agruparPor(registros.ferias, ({ funcionarioId }) => funcionarioId)
  const lancamentos = agruparPor(registros.lancamentos, ({ funcionarioId }) => funcionarioId)
  const postos = mapaPorId(registros.postos)
  const riscos = mapaPorId(registros.riscos)
  const calendarios = calendariosDosPostos(registros.postos, registros.config)
  const feriasDaPessoa = (id: string) => ferias.get(id) ?? []
  const lotacoesDe = ({ id }: Funcionario) => escalas.get(id) ?? []
  // Gives null, not undefined, when the person has no assignment in the month.
  const lotacao = (pessoa: Funcionario, mes: Mes) => lotacaoDoMes(lotacoesDe(pessoa), pessoa, mes) ?? null
  const dosPostos = { riscos, postos, config: registros.config, baseLegal }
  return {
    feriasDaPessoa,
    // Someone without records gets an empty list, so callers can loop without testing for absence.
    licencasDaPessoa: (id: string) => zeradas.get(id) ?? [],
    lancamentosDaPessoa: (id: string) => lancamentos.get(id) ?? [],
    empresaDe: leitorDaEmpresa(registros.empresas),
    // The risk is read at the month's reference day and for the post held in that month; without
    // an assignment the post goes as undefined.
    riscoDe: (pessoa: Funcionario, mes: Mes) =>
      leitorDoRisco(dosPostos, pessoa, lotacoesDe(pessoa))(diaDeReferencia(mes), lotacao(pessoa, mes)?.postoId),
    // Gathers what the benefit calculation needs about one person in one month. `postoId` is the
    // single post of the month, while `postoNoDia` looks it up by day, which matters when someone
    // changes posts midway and each meal follows the agreement of its own day.
    compraDe(pessoa: Funcionario, mes: Mes) {
      const escala = lotacao(pessoa, mes)
      // The empty string stands in for a missing post id, and a lookup that finds nothing ends as
      // null.
      const posto = postos.get(escala?.postoId ?? '') ?? null
      const postoId = escala?.postoId
      const postoNoDia = postoPorDia(lotacoesDe(pessoa), pessoa, ultimoDiaDoMes(mes))
      const postosQuePedem = postosDoDia(lotacoesDe(pessoa), pessoa)
      return {
        escala,
        posto,
        postoEm: postoDeCadaDia({ calendarios, postos, postoId, postoNoDia, postosQuePedem }),
        calendario: calendarios.vivido(postoNoDia ?? postoId, postosQuePedem),
        zeradas: zeradas.get(pessoa.id),
        ferias: feriasDaPessoa(pessoa.id),
        ocorrencias: [],
      }
    },
  }
}
