import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { CompetenciaDoEsocial } from '@/cadastro/esocial/competencia'
import { estaEmAberto } from '@/cadastro/esocial/situacoes'
import type { Empresa } from '@/cadastro/tipos'
import { vaiAoEsocial } from '../../admissao/categoria'
import { quemEnviaOEsocial } from '../../empregador/convivencia'
import { coberturaDoS1200 } from '../../mes/coberturaDoS1200'
import { declaradasAntesDaSaida, vaiNoPeriodo } from '../../mes/demonstrativos'
import { estadoDoMes } from '../../mes/estadoDoMes'
import { movimentoDePessoal } from '../../mes/movimentoDePessoal'
import { type MesDasAdmissoes, prazosDeAdmissaoEDesligamento } from '../../prazos/prazosDeAdmissaoEDesligamento'
import type { EventoEsocial } from '../../tipos'

interface DadosDaVista extends Omit<MesDasAdmissoes, 'empresaId' | 'eventos'> {
  empresa: Empresa
  /** Também os da matriz e das outras filiais: a admissão de quem de lá veio está entre eles. */
  doEmpregador: readonly EventoEsocial[]
  registro: CompetenciaDoEsocial | undefined
  folha: { empresaId?: string | null; linhas: readonly { funcionarioId: string }[] } | null | undefined
}

export function montarVistaDoMes({ empresa, doEmpregador, registro, folha, ...mes }: DadosDaVista) {
  const { ambiente, competencia, funcionarios, freelancerPelaLotacao } = mes
  const eventos = doEmpregador.filter(({ empresaId }) => empresaId === empresa.id)
  const { quem, desde, sistemaAnterior } = quemEnviaOEsocial(empresa.esocial)
  const deOutro = ambiente === 'producao' && (quem === 'anterior' || competencia < (desde ?? ''))
  const naFolha = new Set(folha?.linhas.map(({ funcionarioId }) => funcionarioId))
  const declaradas = declaradasAntesDaSaida(eventos)
  // A folha da própria empresa traz também quem se transferiu depois; a de todas, a gente das outras.
  const previstas = funcionarios
    .filter(({ id }) => naFolha.has(id))
    .map(ficha => noContratoDoMes(ficha, competencia))
    .filter(ficha => folha?.empresaId || ficha.empresaId === empresa.id)
    .filter(ficha => vaiAoEsocial(ficha, freelancerPelaLotacao?.(ficha.id)))
    .filter(ficha => vaiNoPeriodo(ficha, competencia, declaradas).vai)
    .map(({ id, nome }) => ({ funcionarioId: id, nome }))
  return {
    eventosDoMes: eventos,
    ambiente,
    /** O sistema por onde este mês ainda vai ao governo. */
    vaiPor: deOutro ? sistemaAnterior : null,
    estado: estadoDoMes({
      competencia,
      registro,
      abertos: eventos.filter(estaEmAberto),
      lidos: eventos,
      completo: true,
    }),
    conferencia: registro?.conferencia,
    cobertura: folha && !deOutro ? coberturaDoS1200(previstas, eventos) : null,
    movimento: movimentoDePessoal(eventos),
    prazos: deOutro ? [] : prazosDeAdmissaoEDesligamento({ ...mes, eventos: doEmpregador, empresaId: empresa.id }),
  }
}
