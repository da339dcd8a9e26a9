/*
 * Table of the rounds done in a period, with filters, a drawer showing the path of each one, and
 * deletion for those who hold the permission. The raw reading goes through semAsEmDobro to drop
 * doubles, then through the filters, and what remains feeds both the table and the selection.
 * Deletion goes back to the raw reading, because the doubles hidden by a chosen record have to
 * leave along with it. Open row and marks are kept as ids and looked up again in the current data
 * on each render.
 */
import { Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { filtrarPorValores, opcoesDistintas } from '@/data/ui/listas/opcoes'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import type { StatusDaExecucaoRonda } from '../tipos'
import { DetalhesDaRonda } from './DetalhesDaRonda'
import { excluirExecucoes } from './excluirExecucoes'
import type { RondaSemTrilha } from './rondaSemTrilha'
import { asQueEscondem, semAsEmDobro } from './semAsEmDobro'
import { useExecucoesDoPeriodo } from './useExecucoesDoPeriodo'

/**
 * Gives the label and colour of the badge and also serves as the options of the situation filter.
 * The Record type makes the compiler demand an entry for each status.
 */
const STATUS: Readonly<Record<StatusDaExecucaoRonda, { nome: string; tom: Tom }>> = {
  em_andamento: { nome: 'Em andamento', tom: 'info' },
  concluida: { nome: 'Concluída', tom: 'ok' },
  incompleta: { nome: 'Incompleta', tom: 'atencao' },
}

/**
 * Both the starting state and what the clear button restores, so a new filter needs its key here.
 */
const SEM_FILTROS = { busca: '', ronda: '', situacao: '' }

/** Cada ronda que se fez num período, com o caminho dela; e a exclusão das que não deviam contar. */
export function RondasFeitas() {
  const { ator } = useAuth()
  const agora = useAgora()
  const [periodo, mudarPeriodo] = usePeriodoRapido(7)
  const [filtros, mudar] = useFiltrosDaTela(SEM_FILTROS)
  const { data: doPeriodo, carregando, erro } = useExecucoesDoPeriodo(periodo)
  const { data: rondas } = useCollection('rondas')
  // Memoised because the clock in agora renders this screen again and again while the two inputs
  // stay the same. The raw doPeriodo must remain available: asQueEscondem needs it on deletion.
  const data = useMemo(() => semAsEmDobro(doPeriodo, rondas), [doPeriodo, rondas])
  const marcados = useMarcados()
  const [abertaId, setAbertaId] = useState('')
  const [excluindo, setExcluindo] = useState(false)
  const podeExcluir = !!ator && atorPode(ator, 'rondaExcluirRegistro')
  // Searched in data and not in achadas, so changing a filter leaves the drawer open. When the
  // record disappears from the period the search gives undefined and the drawer closes.
  const aberta = data.find(({ id }) => id === abertaId)

  // Exact matches on round and situation come first, then the free text over the round and guard
  // names, and last the order by start, most recent first.
  const achadas = filtrarPorValores(data, [
    { valor: filtros.ronda, de: ({ rondaId }) => rondaId },
    { valor: filtros.situacao, de: ({ status }) => status },
  ])
    .filter(({ rondaNome, funcionarioNome }) => textoCasa(filtros.busca, rondaNome, funcionarioNome))
    .toSorted((a, b) => (a.iniciadaEm < b.iniciadaEm ? 1 : -1))
  // Só as que se veem: quem filtra depois de marcar não apaga o que já não está à frente.
  const escolhidas = achadas.filter(({ id }) => marcados.ids.has(id))

  const colunas: Coluna<RondaSemTrilha>[] = [
    {
      key: 'ronda',
      header: 'Ronda',
      sortable: true,
      // Sorting works on the plain name, since render returns an element.
      accessor: ({ rondaNome }) => rondaNome,
      cede: { peso: 3, minimoPx: 220 },
      // Those who may delete get a markable row tied to the id; others see the same name and guard
      // without a way to mark, which leaves escolhidas empty and the delete button undrawn.
      render: ({ id, rondaNome, funcionarioNome }) =>
        podeExcluir ? (
          <LinhaDeMarcar {...marcados.marca(id)} detalhe={funcionarioNome}>
            {rondaNome}
          </LinhaDeMarcar>
        ) : (
          <ComApoio apoio={[funcionarioNome]}>{rondaNome}</ComApoio>
        ),
    },
    {
      key: 'dia',
      header: 'Dia',
      sortable: true,
      // Sorts by the full start instant and not by the day shown, so rounds of the same day keep
      // their order in time.
      accessor: ({ iniciadaEm }) => iniciadaEm,
      // A round with no readable end shows "agora" in its place, as in "22:05–agora".
      render: ({ data: dia, iniciadaEm, finalizadaEm }) => (
        <ComApoio apoio={[`${horaDoInstante(iniciadaEm)}–${horaDoInstante(finalizadaEm) || 'agora'}`]}>
          {diaBr(dia)}
        </ComApoio>
      ),
    },
    {
      key: 'pontos',
      header: 'Pontos',
      align: 'right',
      // A total of 0 shows a dash, as "0 de 0" would tell nothing.
      render: ({ passagens, totalCheckpoints }) =>
        totalCheckpoints ? `${passagens.length} de ${totalCheckpoints}` : '—',
    },
    {
      key: 'situacao',
      header: 'Situação',
      render: ({ status, justificativa }) => (
        <ComApoio apoio={[justificativa]}>
          <Selo tom={STATUS[status].tom}>{STATUS[status].nome}</Selo>
        </ComApoio>
      ),
    },
    {
      key: 'ver',
      header: 'Caminho',
      align: 'right',
      // No celular toca-se no cartão; quem pode excluir marca tocando no nome.
      ocultarNoCartao: !podeExcluir,
      // The label carries the round name because the visible text is the same on each row, and a
      // screen reader could not tell the buttons apart.
      render: ({ id, rondaNome }) => (
        <Botao variante="fantasma" aria-label={`Ver no mapa: ${rondaNome}`} onClick={() => setAbertaId(id)}>
          Ver no mapa
        </Botao>
      ),
    },
  ]

  return (
    <>
      <FiltrosDaLista
        periodo={<PeriodoRapido valor={periodo} aoMudar={mudarPeriodo} />}
        busca={
          <CaixaDeBusca
            valor={filtros.busca}
            aoMudar={busca => mudar({ busca })}
            placeholder="Buscar ronda ou vigilante…"
          />
        }
        filtros={[
          {
            rotulo: 'Ronda',
            valor: filtros.ronda,
            // The options below are taken from data, before filtering; taken from achadas,
            // choosing one round would remove the others from the list.
            aoMudar: ronda => mudar({ ronda }),
            opcoes: opcoesDistintas(
              data,
              ({ rondaId }) => rondaId,
              (_, { rondaNome }) => rondaNome,
            ),
          },
          {
            rotulo: 'Situação',
            valor: filtros.situacao,
            aoMudar: situacao => mudar({ situacao }),
            opcoes: STATUS,
          },
        ]}
        mostrando={achadas.length}
        total={data.length}
        nomeDoItem={['ronda', 'rondas']}
        deOnde="do período"
        aoLimpar={() => mudar(SEM_FILTROS)}
        acoes={
          escolhidas.length > 0 && (
            <Botao variante="perigo" icone={<Trash2 aria-hidden size={16} />} onClick={() => setExcluindo(true)}>
              Excluir {escolhidas.length}
            </Botao>
          )
        }
      />
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rondas feitas')} />
      ) : carregando ? (
        <Esqueleto linhas={6} altura="h-14" />
      ) : (
        <DataTable
          columns={colunas}
          data={achadas}
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => setAbertaId(id)}
          emptyMessage={data.length ? 'Nenhuma ronda com estes filtros.' : 'Nenhuma ronda feita neste período.'}
          noEndereco="feitas"
        />
      )}
      <Gaveta
        aberto={!!aberta}
        aoFechar={() => setAbertaId('')}
        titulo={aberta?.rondaNome}
        subtitulo={aberta && [diaBr(aberta.data), aberta.funcionarioNome].filter(Boolean).join(' · ')}
        largura="max-w-3xl"
      >
        {aberta && (
          <DetalhesDaRonda
            execucaoId={aberta.id}
            ronda={rondas.find(({ id }) => id === aberta.rondaId)}
            agora={agora}
          />
        )}
      </Gaveta>
      {excluindo && (
        <ExcluirRegistros
          quantos={escolhidas.length}
          excluir={motivo => excluirExecucoes(escolhidas, motivo, asQueEscondem(escolhidas, doPeriodo, rondas))}
          aoFechar={() => {
            setExcluindo(false)
            // Runs whenever the dialog closes, after a deletion or after giving up, so old marks
            // do not carry over into the next selection.
            marcados.definir([])
          }}
        />
      )}
    </>
  )
}

interface Exclusao {
  quantos: number
  /**
   * Expected to reject when the reason is too short or the deletion fails. Here it is bound to
   * excluirExecucoes, which deletes the chosen records and only flags as excluded the ones they
   * were hiding.
   */
  excluir: (motivo: string) => Promise<void>
  aoFechar: () => void
}

/**
 * Does not check the reason itself: excluirExecucoes refuses a short one before writing the first
 * batch. The limit of 500 characters in the field equals the length at which the audit entry cuts
 * the text, so nothing typed is lost.
 */
function ExcluirRegistros({ quantos, excluir, aoFechar }: Exclusao) {
  const [motivo, setMotivo] = useState('')
  return (
    <JanelaDeAcao
      title={`Excluir ${pluralizar(quantos, 'registro', 'registros')} de ronda?`}
      principal={{
        rotulo: 'Excluir',
        oQueSeFazia: 'excluir os registros',
        // The success sentence is returned after the await, so a rejected deletion reaches the
        // dialog as an error. Large selections go in batches of 100, and batches already confirmed
        // stay done if a later one fails.
        fazer: async () => {
          await excluir(motivo)
          return quantos === 1 ? 'Registro excluído.' : 'Registros excluídos.'
        },
      }}
      aoFechar={aoFechar}
    >
      <p>Eles saem dos relatórios e não voltam. O seu nome e o motivo ficam na trilha de auditoria.</p>
      <CampoForm label="Motivo" required>
        <CaixaDeTexto maxLength={500} value={motivo} aoMudar={setMotivo} />
      </CampoForm>
    </JanelaDeAcao>
  )
}
