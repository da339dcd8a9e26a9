/*
 * Measures how the time to match people to their instruments and compare the money grows with the
 * size of the registry. `cadastroCom` fills the example registry up to a given number of
 * instruments, and `enquadrarTodos` prepares everything else and returns the function to be timed.
 * What is prepared outside that function stays out of the count, so a step moved in or out of it
 * changes what the number means.
 */
import { DIA_DAS_MEDIDAS, empresaGrande, medirCrescimento } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { convencoesDeExemplo } from '@/cadastro/demonstracao/convencoes'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { PARAMETROS_DO_DP_PADRAO } from '@/cadastro/parametros/padrao'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { Acervo } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Instrumento, Sindicato } from '../instrumentos'
import { compararDinheiro } from './compararDinheiro'
import { enquadramentoPorPessoa } from './enquadramentoPorPessoa'
import type { ReguaSindical } from './registro'

/** O cadastro de exemplo, completado com convenções de outras cidades, anexadas às mesmas empresas. */
function cadastroCom(acervo: Acervo, total: number): ReguaSindical {
  // Copies, because the loop below pushes into them and the collection is shared with other
  // measurements.
  const sindicatos = [...acervo<Sindicato>('sindicatos')]
  const instrumentos = [...acervo<Instrumento>('instrumentos')]
  const convencoes = instrumentos.filter(({ tipo }) => tipo === 'CCT')
  // With 4 instruments and a total of 10, it adds i4 to i9, each with its own union, s4 to s9. If
  // there are already enough, nothing is added.
  for (let i = instrumentos.length; i < total; i++) {
    sindicatos.push({ ...sindicatos[0]!, id: `s${i}`, base: { uf: 'RJ', municipios: [`Cidade ${i}`] } })
    // The example conventions are reused in turn, and the copies keep their attachments. The old
    // `instrumentoId` inside them does no harm, since the index writes the owner's id over it.
    instrumentos.push({ ...convencoes[i % convencoes.length]!, id: `i${i}`, sindicatoLaboralId: `s${i}` })
  }
  return { sindicatos, instrumentos }
}

function enquadrarTodos(acervo: Acervo, instrumentos: number) {
  const cadastro = cadastroCom(acervo, instrumentos)
  const dp = acervo<{ id: string }>('config').find(({ id }) => id === 'dp')
  // The stored settings win over the defaults; without a `dp` record, the defaults stand alone.
  const config: ParametrosDoDp = { ...PARAMETROS_DO_DP_PADRAO, ...dp }
  const pessoas = acervo<Funcionario>('funcionarios')
  const empresas = acervo<Empresa>('empresas')
  const fichas = mapaPorId(pessoas)
  const postos = mapaPorId(acervo<Posto>('postos'))
  // One assignment per person: if there were two, the later would replace the earlier.
  const lotacoes = new Map(acervo<Lotacao>('escalas').map(lotacao => [lotacao.funcionarioId, lotacao]))
  const postoDaPessoa = (id: string) => postos.get(lotacoes.get(id)?.postoId ?? '') ?? null
  const data = DIA_DAS_MEDIDAS
  const convencoes = convencoesDeExemplo(DIA_DAS_MEDIDAS)
  return () => {
    // Listas novas: montar o índice entra na conta.
    const regua = { sindicatos: [...cadastro.sindicatos], instrumentos: [...cadastro.instrumentos] }
    // Gets the same fresh lists as the matching below, so both share one index within a run.
    const dinheiroDe = compararDinheiro({ config, regua, competencia: data.slice(0, 7), convencoes, empresas })
    const quadro = { pessoas, empresas, postoDaPessoa, data, funcoes: config.cargos, enquadramentoDeHoje: config }
    return enquadramentoPorPessoa({ ...regua, ...quadro }).map(({ id }) =>
      dinheiroDe(fichas.get(id)!, postoDaPessoa(id), lotacoes.get(id)?.tipoJornada, null),
    )
  }
}

export const medir: Medir = async () => {
  // Both sides of the comparison use this same company, so the number of instruments is what
  // differs: twenty times as many may cost at most twice as much.
  const grande = await empresaGrande(5_000)
  return [
    await medirCrescimento('enquadrar e comparar o dinheiro', acervo => enquadrarTodos(acervo, 10)),
    {
      nome: 'enquadrar 5.000 pessoas: 200 instrumentos ÷ 10',
      valor: await comparar(7, enquadrarTodos(grande, 200), enquadrarTodos(grande, 10)),
      limite: 2,
    },
  ]
}
