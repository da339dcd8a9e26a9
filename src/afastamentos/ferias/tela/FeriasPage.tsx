/*
 * Shows who is on holiday, who leaves soon and who is near the limit, and lets permitted users
 * launch, batch or cancel holidays. One hook joins the collections into a full board; the page
 * then narrows that board with the filters of name, post and job before counting and listing. The
 * set of marked people lives here, so it outlasts the batch window, which reports back whom it
 * managed to launch.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import type { Funcionario } from '@/cadastro/tipos'
import { useHoje } from '@/data/calendario/useHoje'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { cancelarFerias } from '../cancelarFerias'
import { feriadosDeQuemSai } from '../feriadosDeQuemSai'
import {
  DIAS_DAS_PROGRAMADAS,
  DIAS_DE_ALERTA_DO_CONCESSIVO,
  type FeriasNoQuadro,
  type QuadroDeFerias,
  quadroDeFerias,
  tiraFerias,
} from '../quadroDeFerias'
import { FiltrosDasPessoas, useFiltroDasPessoas } from './FiltrosDasPessoas'
import { JanelaDoLoteDeFerias } from './JanelaDoLoteDeFerias'
import { ListasDeFerias } from './ListasDeFerias'
import { PainelDeLancamentoDeFerias } from './PainelDeLancamentoDeFerias'

/**
 * Loads everything the page needs and derives it in two memos, so typing in a filter doesn't
 * rebuild the board.
 */
function useFeriasDoQuadro(hoje: string) {
  const { pertenceEmpresa } = useEmpresa()
  const pessoas = useCollection('funcionarios')
  const ferias = useCollection('ferias')
  const parametros = useParametrosDP()
  const escalas = useCollection('escalas')
  const postos = useCollection('postos')
  const { config } = parametros
  // The posts, settings and day are prepared once, and the assignments are grouped once; each call
  // then only looks up one person. Someone without an assignment gets an empty list.
  const feriadosDe = useMemo(() => {
    const daPessoa = feriadosDeQuemSai(postos.data, config, hoje)
    const lotacoes = agruparPor(escalas.data, ({ funcionarioId }) => funcionarioId)
    return (ficha: Funcionario) => daPessoa(ficha, lotacoes.get(ficha.id) ?? [])
  }, [escalas.data, postos.data, config, hoje])
  // The parameters' error stays out of this chain because it is shown as it comes, while these go
  // through mensagemDeErro.
  const falha = pessoas.erro ?? ferias.erro ?? escalas.erro ?? postos.erro
  // Only people who take holidays and belong to the chosen company enter. The board gets all
  // holiday records but just these people, and porId is built from the same list, which the
  // lookups in the page depend on.
  const dados = useMemo(() => {
    const fichas = pessoas.data.filter(ficha => tiraFerias(ficha, hoje) && pertenceEmpresa(ficha.empresaId))
    const porPessoa = agruparPor(ferias.data, ({ funcionarioId }) => funcionarioId)
    return {
      fichas,
      porId: mapaPorId(fichas),
      opcoes: fichas.map(({ id, nome, cargo }) => ({ id, nome, detalhe: cargo })),
      // Holds the person's records whatever their status; callers that care about cancelled ones
      // must tell them apart.
      registrosDe: (id: string) => porPessoa.get(id) ?? [],
      inteiro: quadroDeFerias({ hoje, registros: ferias.data, fichas }),
    }
  }, [pessoas.data, ferias.data, pertenceEmpresa, hoje])
  // One pending read keeps the whole page loading, since a board built from half the data would
  // show wrong counts. Lack of access to the people comes before any other error.
  return {
    ...dados,
    feriadosDe,
    carregando: [pessoas, ferias, parametros, escalas, postos].some(({ carregando }) => carregando),
    erro: pessoas.semAcesso ?? (falha ? mensagemDeErro(falha, 'ler as férias') : parametros.erro),
  }
}

/**
 * Receives the filtered board, so the cards agree with the lists below them.
 */
function Contagens({ deFeriasHoje, programadas, semPeriodo, concessivo }: QuadroDeFerias) {
  // Zero days left is still in time. With -3, 0 and 12 days, the card shows 3, turns to 'ruim' and
  // says 1 is already in double; without the -3 it would show 2 in 'atencao'.
  const passaram = concessivo.filter(({ diasParaVencer }) => diasParaVencer < 0).length
  return (
    <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
      <CartaoKpi rotulo="De férias hoje" valor={deFeriasHoje.length} />
      <CartaoKpi rotulo="Programadas" valor={programadas.length} apoio={`nos próximos ${DIAS_DAS_PROGRAMADAS} dias`} />
      <CartaoKpi
        rotulo="Perto do limite"
        valor={concessivo.length}
        tom={passaram ? 'ruim' : concessivo.length ? 'atencao' : 'neutro'}
        apoio={passaram ? `${passaram} já em dobro` : `vencem em ${DIAS_DE_ALERTA_DO_CONCESSIVO} dias`}
      />
      <CartaoKpi rotulo="Sem período lançado" valor={semPeriodo.length} tom={semPeriodo.length ? 'ruim' : 'neutro'} />
    </div>
  )
}

export function FeriasPage() {
  const hoje = useHoje()
  const notify = useToast()
  const { ator } = useAuth()
  const { fichas, porId, opcoes, registrosDe, inteiro, feriadosDe, carregando, erro } = useFeriasDoQuadro(hoje)
  // The filter gets every person of the company, so its options don't shrink as one filters.
  const filtro = useFiltroDasPessoas(fichas)
  // Keeps ids rather than records, so a mark follows the person's current data when the collection
  // updates.
  const [marcadas, setMarcadas] = useState<ReadonlySet<string>>(new Set())
  const [emLote, setEmLote] = useState(false)
  /** Vazio: a janela está aberta, e falta escolher a pessoa. */
  const [lancando, setLancando] = useState<string | null>(null)

  const pronta = !carregando && !erro
  // Without a loaded user both permissions are false, and the actions stay hidden.
  const insere = !!ator && atorPode(ator, 'inserir')
  const edita = !!ator && atorPode(ator, 'editar')
  // The assertion holds as long as the board lists nobody outside fichas: passa reads the person's
  // name and would throw on a missing one.
  const filtrar = <T extends { funcionarioId: string }>(lista: T[]) =>
    lista.filter(item => filtro.passa(porId.get(item.funcionarioId)!))
  const quadro = {
    deFeriasHoje: filtrar(inteiro.deFeriasHoje),
    programadas: filtrar(inteiro.programadas),
    semPeriodo: filtrar(inteiro.semPeriodo),
    concessivo: filtrar(inteiro.concessivo),
    semAsDeAntes: filtrar(inteiro.semAsDeAntes),
  }
  // Marks hidden by a filter still go into the batch, in the order they were made. An id no longer
  // in porId, as after a change of company, is left out here without being unmarked.
  const doLote = [...marcadas].flatMap(id => porId.get(id) ?? [])
  const detalheDe = (id: string) =>
    [porId.get(id)?.cargo, filtro.lotacoes.get(id)?.postoNome].filter(Boolean).join(' · ')

  // A falsy result from cancelarFerias gives no message; the notice appears only after a truthy
  // one, and a failure is shown with its reason.
  async function cancelar({ feriasId, funcionarioId }: FeriasNoQuadro) {
    // The row came from a board built on these same records, so the search is expected to find it.
    const ferias = registrosDe(funcionarioId).find(({ id }) => id === feriasId)!
    try {
      if (await cancelarFerias(ferias, porId.get(funcionarioId)!))
        notify('Férias canceladas. Os dias voltam para a escala em instantes.')
    } catch (falha) {
      notify(`Não consegui cancelar: ${motivoDoErro(falha)}.`, 'error')
    }
  }

  // Unmarks only those launched, so the rest can be tried again: with a, b and c marked and a and
  // c launched, b remains. An empty list closes the window and keeps every mark.
  function concluirLote(lancadas: string[]) {
    setEmLote(false)
    setMarcadas(new Set([...marcadas].filter(id => !lancadas.includes(id))))
  }

  // The batch button counts doLote, not marcadas, so its number is that of people who can still be
  // found.
  const acoes = insere && (
    <>
      {doLote.length > 0 && (
        <Botao variante="secundario" onClick={() => setEmLote(true)}>
          Programar em lote ({doLote.length})
        </Botao>
      )}
      <Botao disabled={!pronta} icone={<Plus aria-hidden size={14} />} onClick={() => setLancando('')}>
        Lançar férias
      </Botao>
    </>
  )
  // An error takes the place of the skeleton, and the lists wait for pronta. Callbacks are spread
  // in only with the permission, so without it ListasDeFerias doesn't receive the prop at all.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Férias"
        subtitulo="Quem está fora, quem vai sair e quem não pode mais esperar."
        acoes={acoes}
      />
      {erro ? <ErroComTentar mensagem={erro} /> : carregando && <Esqueleto linhas={4} altura="h-24" />}
      {pronta && (
        <>
          <AntesDaLista>
            <Contagens {...quadro} />
          </AntesDaLista>
          <FiltrosDasPessoas filtro={filtro} />
          <ListasDeFerias
            quadro={quadro}
            detalheDe={detalheDe}
            marcadas={marcadas}
            filtrado={filtro.emUso}
            {...(insere && { aoMarcar: setMarcadas, aoLancar: setLancando })}
            {...(edita && { aoCancelar: cancelar })}
          />
        </>
      )}
      {lancando !== null && (
        <Janela open aoFechar={() => setLancando(null)} title="Lançar férias">
          <PainelDeLancamentoDeFerias
            opcoes={opcoes}
            hoje={hoje}
            feriadosDe={feriadosDe}
            funcionario={porId.get(lancando)}
            registros={registrosDe(lancando)}
            aoEscolher={setLancando}
            aoFechar={() => setLancando(null)}
          />
        </Janela>
      )}
      {emLote && doLote.length > 0 && (
        <JanelaDoLoteDeFerias
          registrosDe={registrosDe}
          hoje={hoje}
          feriadosDe={feriadosDe}
          fichas={doLote}
          aoLancar={concluirLote}
          aoFechar={() => setEmLote(false)}
        />
      )}
    </Pagina>
  )
}
