/*
 * Shows how much the companies of the group owe one another, one block per pair. Six collections
 * are read and merged into one loading and error state; `movimentosEntreEmpresas` turns them into
 * dated movements plus the payments it could not place. The movements are cut at the end of the
 * period, grouped into pairs and narrowed to pairs touching a company the user belongs to. Each
 * pair then receives its lines and its loan contract, found by the id derived from the pair.
 */
import { useMemo } from 'react'
import { juntarLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { faturaDeEventoComoFatura } from '@/eventos/faturas/faturaDeEventoComoFatura'
import { avisoDosEventos } from '@/eventos/livros/avisoDosEventos'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { ContaCorrenteDoPar } from './ContaCorrenteDoPar'
import { type ForaDoMutuo, linhasDoPar, movimentosEntreEmpresas, paresEntreEmpresas } from './contaCorrente'
import { idDoContratoDeMutuo } from './contratoDeMutuo'

/**
 * The keys must match the `motivo` values of `ForaDoMutuo`. `BaixasDeFora` walks this object, so a
 * reason missing here would drop its payments from the notice without a word.
 */
const MOTIVOS = {
  'conta-sem-empresa': 'a conta não diz de que empresa é',
  'titulo-sem-empresa': 'o título não diz de que empresa é',
}
/**
 * Limits how many descriptions a notice spells out; the rest become a count.
 */
const EXEMPLOS_A_VISTA = 5

const BaixasDeFora = ({ baixas }: { baixas: readonly ForaDoMutuo[] }) =>
  Object.entries(MOTIVOS).map(([motivo, porque]) => {
    // With 7 descriptions for one reason, the notice lists 5 and adds "e mais 2"; with exactly 5
    // there is no suffix. A reason without payments renders nothing.
    const quais = baixas.filter(baixa => baixa.motivo === motivo).map(({ descricao }) => descricao)
    return (
      quais.length > 0 && (
        <Aviso key={motivo}>
          <b>
            {pluralizar(quais.length, 'baixa ficou', 'baixas ficaram')} de fora: {porque}.
          </b>{' '}
          {quais.slice(0, EXEMPLOS_A_VISTA).join('; ')}
          {quais.length > EXEMPLOS_A_VISTA && ` e mais ${quais.length - EXEMPLOS_A_VISTA}`}.
        </Aviso>
      )
    )
  })

export function MutuoEntreEmpresasPage() {
  const { ator } = useAuth()
  const { pertenceEmpresa } = useEmpresa()
  const [periodo, setPeriodo] = usePeriodoRapido(90)
  const despesas = useColecaoConferida('despesas')
  const faturas = useColecaoConferida('faturas')
  // Without permission to see values, the hook still runs but on `semColecao`. Swapping the
  // argument instead of skipping the call keeps the order of hooks the same between renders.
  const dosEventos = useColecaoConferida(usePodeVerValores() ? 'eventos_faturas' : semColecao)
  const transferencias = useColecaoConferida('transferencias')
  const contas = useColecaoConferida('contas_financeiras')
  const contratos = useColecaoConferida('mutuos_contratos')
  // `transferencias`, `contas` and the others are joined so that no balance is drawn from a partly
  // loaded set, which would show a wrong debt for a moment.
  const { carregando, erro } = juntarLeituras(despesas, faturas, dosEventos, transferencias, contas, contratos)
  // Event invoices are converted to the shape of ordinary ones and go through the same
  // calculation. The period is not a dependency, because changing it just filters the finished
  // list again.
  const { movimentos, foraDoMutuo } = useMemo(
    () =>
      movimentosEntreEmpresas({
        despesas: despesas.data,
        faturas: [...faturas.data, ...dosEventos.data.map(faturaDeEventoComoFatura)],
        transferencias: transferencias.data,
        contas: contas.data,
      }),
    [despesas.data, faturas.data, dosEventos.data, transferencias.data, contas.data],
  )
  // Uma dívida não recomeça com o período: o saldo soma tudo até o fim dele.
  const ateOFim = movimentos.filter(({ data }) => data <= periodo.ate)
  // One side is enough: a pair stays visible when the user belongs to either company. The filter
  // comes after the grouping and so does not alter a balance.
  const pares = paresEntreEmpresas(ateOFim).filter(({ a, b }) => pertenceEmpresa(a) || pertenceEmpresa(b))

  // The error is tested before the loading state, so a failed reading shows its retry message even
  // while others are still on their way.
  function corpo() {
    if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler a conta corrente')} />
    if (carregando) return <Esqueleto linhas={5} altura="h-12" />
    return (
      <>
        {!pares.length && (
          <Vazio
            titulo="Nenhum dinheiro passou de uma empresa para outra"
            dica="Aparece aqui a transferência entre contas de empresas diferentes, e o título de uma baixado pela conta de outra."
          />
        )}
        {pares.map(par => {
          // The contract is stored under this same id, so it is found without comparing the two
          // companies. A pair with no contract yet gets `undefined`.
          const id = idDoContratoDeMutuo(par)
          return (
            <ContaCorrenteDoPar
              key={id}
              par={par}
              periodo={periodo}
              linhas={linhasDoPar(par, ateOFim)}
              contrato={contratos.data.find(contrato => contrato.id === id)}
            />
          )
        })}
        <BaixasDeFora baixas={foraDoMutuo} />
      </>
    )
  }

  return (
    <Pagina>
      <TituloDaPagina titulo="Mútuo entre empresas" subtitulo="Quem deve quanto a quem dentro do grupo." />
      <PeriodoRapido valor={periodo} aoMudar={setPeriodo} />
      {ator && limitesDaPessoa('despesas', ator).length > 0 && (
        <Aviso>
          Seu acesso alcança só algumas empresas: as contas e as faturas das outras não entram nestes saldos.
        </Aviso>
      )}
      {avisoDosEventos(ator) && <Aviso gravidade="info">{avisoDosEventos(ator)}</Aviso>}
      {corpo()}
    </Pagina>
  )
}
