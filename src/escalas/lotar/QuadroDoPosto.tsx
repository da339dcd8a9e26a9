/*
 * Draws the coming days of one posto as a grid, with a row for each active line and a column for
 * each day. Absences and contracts arrive through hooks, are joined into one loading and error
 * state, and go with the register into criarQuadro, which yields one cell per day. The coverage
 * counts, the days in red and the mark in each row are all read from those same cells, so they
 * agree with each other. Clicking a name hands its lotação to the caller, and nothing is saved
 * here.
 */
import { useMemo } from 'react'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Dia } from '@/data/calendario/dias'
import { useConhecedorDosPostos } from '@/data/empresa/useConhecedorDosPostos'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { juntarClasses } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type CelulaDoDia, deixaAVaga } from '../agenda/celulas'
import { criarQuadro, diasSeguidos, SEM_TURNOS } from '../agenda/quadro'
import { useAusenciasDoPeriodo } from '../agenda/useAusencias'
import { periodoNaData } from '../jornada/escalaZerada'
import { descricaoDaJornada } from '../jornada/trocaDeEscala'
import type { Lotacao, Posto } from '../tipos'
import { DIAS_CONFERIDOS } from './alertas'
import type { Cadastros } from './cadastros'
import { CABECA_DA_LINHA, CELULA, corDoDia, GradeDeDias } from './GradeDeDias'
import type { LinhaDeEscala } from './listaDeEscalas'

interface Props {
  posto: Posto
  /**
   * Decides the rows and nothing else: the cells are built from cadastros.escalas, so a person
   * without a row here can still count in the coverage. Inactive lines may be passed, as they are
   * dropped when the rows are drawn.
   */
  linhas: readonly LinhaDeEscala[]
  cadastros: Cadastros
  hoje: Dia
  aoAbrir: (lotacao: Lotacao) => void
}

/**
 * Both lists matter: without outrasFuncoes, a person listed there would show as off duty in their
 * own row and be missing from the coverage count.
 */
const esperados = ({ pessoas, outrasFuncoes }: CelulaDoDia) => [...pessoas, ...outrasFuncoes]

/**
 * The person is looked up by funcionarioId, not by lotação. Found with afastadaPor or impedidaPor,
 * the cell says 'fora' and that reason takes the tooltip ahead of the holiday's name. Found
 * without either, it shows the entry hour, or 'sim' when that is blank. Not found, it says
 * 'zerada' if a zeroed period holds on that date, otherwise 'folga'.
 */
function DiaDaPessoa({ lotacao, celula }: { lotacao: Lotacao; celula: CelulaDoDia }) {
  const pessoa = esperados(celula).find(({ funcionarioId }) => funcionarioId === lotacao.funcionarioId)
  const fora = pessoa?.afastadaPor ?? pessoa?.impedidaPor
  const semEscala = periodoNaData(lotacao.escalaZerada, celula.data) ? 'zerada' : 'folga'
  return (
    <td title={fora ?? celula.feriado?.nome}>
      <span className={juntarClasses(CELULA, fora ? 'bg-amber-100 text-amber-900' : corDoDia(!!pessoa))}>
        {fora ? 'fora' : pessoa ? pessoa.horaEntrada || 'sim' : semEscala}
      </span>
    </td>
  )
}

/** Quem a escala manda ao posto nos próximos dias. */
export function QuadroDoPosto({ posto, linhas, cadastros, hoje, aoAbrir }: Props) {
  // Memoised because the array is a dependency of the cells below: a new one at each render would
  // rebuild the whole quadro each time.
  const dias = useMemo(() => diasSeguidos(hoje, DIAS_CONFERIDOS), [hoje])
  const ausencias = useAusenciasDoPeriodo({ de: hoje, ate: dias.at(-1)! })
  const { ocorrencias, ferias } = ausencias
  const lidos = useCollection('contratos')
  const contratos = lidos.data
  const { carregando, erro } = juntarLeituras(ausencias, lidos)
  const { config } = useParametrosDP()
  const conhece = useConhecedorDosPostos(contratos)
  const celulas = useMemo(() => {
    const escalas = cadastros.escalas.filter(({ postoId }) => postoId === posto.id)
    // A lotação whose person is not in the register adds nobody, since flatMap flattens the empty
    // array away. Its row is still drawn, with the fallback name.
    const funcionarios = escalas.flatMap(({ funcionarioId }) => cadastros.pessoaDe(funcionarioId) ?? [])
    // O desativado também mostra quem ainda lá está, e não é um plantão vazio.
    const registros = { postos: [{ ...posto, status: undefined }], ...(postoAtivo(posto) && { contratos }) }
    // For an inactive posto the contratos key is absent altogether, because spreading false adds
    // nothing to the object.
    const quadro = criarQuadro({ ...registros, conhece, escalas, funcionarios, ocorrencias, ferias, config, dias })
    // One posto went in, so the first row is the one wanted; the assertion rests on that.
    return quadro(SEM_TURNOS)[0]!.celulas
  }, [posto, contratos, conhece, cadastros, ocorrencias, ferias, config, dias])
  // These returns must stay below all the hooks, which React needs to run in the same order at
  // each render. The error is tested first, so a failed reading shows its retry instead of the
  // skeleton.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as ausências e os contratos')} />
  if (carregando) return <Esqueleto linhas={4} />
  return (
    <Cartao className="flex flex-col gap-2">
      <GradeDeDias
        rotulo={`Os dias de ${posto.nome}`}
        dias={dias}
        cobertura={celulas.map(celula => esperados(celula).filter(pessoa => !deixaAVaga(pessoa)).length)}
        descoberto={i => celulas[i]!.vagos > 0}
      >
        {linhas
          .filter(({ ativa }) => ativa)
          .map(({ lotacao, nome }) => (
            <tr key={lotacao.id}>
              <th scope="row" className={CABECA_DA_LINHA}>
                <button type="button" onClick={() => aoAbrir(lotacao)} className="text-left hover:underline">
                  <span className="block font-medium text-slate-900">
                    {nome || seNaoVeio('funcionarios_quadro', 'Func. removido')}
                  </span>
                  <span className="block text-xs leading-4 text-slate-600">{descricaoDaJornada(lotacao)}</span>
                </button>
              </th>
              {celulas.map(celula => (
                <DiaDaPessoa key={celula.data} lotacao={lotacao} celula={celula} />
              ))}
            </tr>
          ))}
      </GradeDeDias>
      <p className="text-xs text-slate-600">
        Em vermelho, os dias{' '}
        {posto.previstos?.length ? 'com menos gente do que o contrato pede' : 'com um plantão da escala vazio'}.
        Coberturas e remanejos estão na Agenda da Escala.
      </p>
    </Cartao>
  )
}
