/*
 * Lets the user pick a period and a group, see which days would be recorded as worked, choose
 * people and write the batch. The period and group feed a check that produces a preview; the
 * marks, contract hours and absences chosen on screen are kept apart from it and joined to it on
 * render. Totals, the select-all box and the write all use that joined list, so they agree with
 * each other. After a write the preview is redone and the choices are cleared, while the last
 * batch stays available for launching absences.
 */
import { useMemo, useState } from 'react'
import type { Dia, Periodo } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { alternarNoConjunto } from '@/data/empresa/alternar'
import { juntarClasses } from '@/data/texto/basico'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { CamposDeDatas, CamposDoGrupo, MotivoEBotao } from '../campos'
import { descricaoDoGrupo, pessoasDoGrupo, TODOS } from '../grupo'
import { atalhosDoPeriodo, conferirPeriodoDoLote } from '../periodoDoLote'
import { emDias, emPessoas } from '../resumoDoLote'
import { Conferencia, type Conferir, useConferencia } from '../useConferencia'
import type { PropsDaAba } from '../useGravacaoEmLote'
import { conferirLote } from './conferirLote'
import { textoDeForaDoLote } from './foraDoLote'
import {
  diasAGravar,
  gravarPresenca,
  oQueMaisSeFez,
  type PessoaEscolhida,
  type PresencaGravada,
  temOQueGravar,
} from './gravarPresenca'
import { LinhaDaPessoaNoLote, textoDasOutrasSituacoes } from './LinhaDaPessoaNoLote'
import type { ForaDoLote, PreviaDoLote } from './previaDoLote'

/**
 * aoLancarFaltas receives the people and period of the batch already written, not what the fields
 * show at that moment.
 */
interface Props extends PropsDaAba {
  aoLancarFaltas: (funcionarioIds: string[], periodo: Periodo) => void
  aoVerLotes: () => void
}

/**
 * One shared empty set serves as the initial and the reset value. Since it is shared, changes must
 * be made on a copy.
 */
const NENHUM: ReadonlySet<string> = new Set()
const frase = ({ dias, pessoas }: PresencaGravada) =>
  `Presença gravada: ${emDias(dias)} de ${emPessoas(pessoas.length)}.`

/**
 * With nobody left out this yields false, which React renders as nothing. Up to three people the
 * alert starts open; from four on it starts collapsed.
 */
const QuemFicaFora = ({ fora }: { fora: readonly ForaDoLote[] }) =>
  fora.length > 0 && (
    <AlertaRecolhivel titulo={`${emPessoas(fora.length)} fora do lote`} abertoDeInicio={fora.length <= 3}>
      <ListaLonga itens={fora} idDe={({ funcionarioId }) => funcionarioId} alturaDoItem={28}>
        {({ nome, motivo }) => (
          <p className="py-0.5 text-sm">
            <b className="font-semibold">{nome}</b>: {textoDeForaDoLote(motivo)}.
          </p>
        )}
      </ListaLonga>
    </AlertaRecolhivel>
  )

export function AbaDaPresenca({ cadastro, gravacao, aoLancarFaltas, aoVerLotes }: Props) {
  const { autor, direitos, ocupado, gravar } = gravacao
  // Recomputed on each render, so the shortcuts follow the calendar if the page stays open past
  // midnight. The chosen period is state and doesn't move with them.
  const atalhos = atalhosDoPeriodo(hoje())
  // The non-null assertion relies on atalhosDoPeriodo including 'mes' for a valid date; renaming
  // that id would leave the period undefined and break the destructuring below.
  const [periodo, setPeriodo] = useState<Periodo>(atalhos.find(({ id }) => id === 'mes')!)
  const [grupo, setGrupo] = useState(TODOS)
  const [motivo, setMotivo] = useState('')
  // Ninguém vem marcado: o lote paga como trabalhado todo dia sem batida, também o de quem faltou.
  const [marcados, setMarcados] = useState(NENHUM)
  // Ids of people whose contract hours should be used on the lotação, independent of whether they
  // are marked.
  const [comHorario, setComHorario] = useState(NENHUM)
  // Absences chosen on screen, by person id and then by day. Nothing is stored until the batch is
  // written.
  const [faltas, setFaltas] = useState<ReadonlyMap<string, ReadonlySet<Dia>>>(new Map())
  // Outlives changes of group and period, so the follow-up buttons still refer to the people and
  // dates of that batch.
  const [gravada, setGravada] = useState<PresencaGravada | null>(null)
  // The check below depends on these two strings and not on the period object. Clicking a shortcut
  // for the dates already chosen gives a new object but the same strings, so it doesn't create a
  // new check.
  const { de, ate } = periodo
  const nomeDoGrupo = descricaoDoGrupo(cadastro, grupo)
  const problema = conferirPeriodoDoLote(de, ate)
  // The memo hands the hook a new function only when an input of the check changes; an inline
  // function would differ on every render. An invalid period gives null, so no request is built
  // for it.
  const conferencia = useConferencia(
    useMemo((): Conferir<PreviaDoLote> | null => {
      if (problema) return null
      // Group membership is taken for the month in which the period ends: for 20 October to 10
      // November, that is November.
      const funcionarios = pessoasDoGrupo(cadastro, grupo, ate.slice(0, 7))
      // The later keys override those spread from cadastro, so funcionarios holds the group alone.
      const pedido = { ...cadastro, de, ate, hoje: hoje(), funcionarios }
      return passos => conferirLote(pedido, passos)
    }, [cadastro, grupo, de, ate, problema]),
  )
  const previa = conferencia.resultado
  // Joins the preview with the choices made on screen. A chosen absence counts only while its day
  // is still 'entra': if a redone check finds a punch there and changes the situation, the absence
  // drops out here although it remains in the map.
  const linhas = useMemo(
    () =>
      (previa?.pessoas ?? []).map(
        (pessoa): PessoaEscolhida => ({
          ...pessoa,
          usarHorario: comHorario.has(pessoa.funcionarioId),
          faltas: pessoa.dias
            .filter(({ data, situacao }) => situacao === 'entra' && faltas.get(pessoa.funcionarioId)?.has(data))
            .map(({ data }) => data),
        }),
      ),
    [previa, comHorario, faltas],
  )
  // A mark alone isn't enough. Someone marked earlier who now has nothing to write, or who isn't
  // in the current preview, stays out of the totals and the write.
  const estaEscolhida = (pessoa: PessoaEscolhida) => marcados.has(pessoa.funcionarioId) && temOQueGravar(pessoa)
  const escolhidas = linhas.filter(estaEscolhida)
  const possiveis = linhas.filter(temOQueGravar).map(({ funcionarioId }) => funcionarioId)
  // Comparing lengths is enough because both lists come from linhas and every chosen person also
  // passes temOQueGravar. With both empty this is true, but the box is then not shown.
  const todasMarcadas = escolhidas.length === possiveis.length
  // Null without a preview and an empty string when every day enters; both hide the notice.
  const outras = previa && textoDasOutrasSituacoes(previa.porSituacao)

  const gravarOLote = () =>
    gravar(async () => {
      const pedido = { periodo: { de, ate }, motivo, filtro: nomeDoGrupo }
      // The check is redone whether the write succeeds or fails, as the stored data may have
      // changed either way. On failure the lines below don't run, so the reason and the choices
      // remain for another try.
      const feita = await gravarPresenca(escolhidas, pedido, autor).finally(conferencia.refazer)
      setGravada(feita)
      setMotivo('')
      setMarcados(NENHUM)
      setFaltas(new Map())
      setComHorario(NENHUM)
      // Taken from the result of the write and not from the screen, whose choices have just been
      // reset.
      return frase(feita)
    })

  return (
    <>
      <AntesDaLista titulo={`${diaEMes(de)} a ${diaEMes(ate)} · ${nomeDoGrupo}`}>
        <SecaoDaPagina className="flex flex-col gap-3">
          <div className="grid grid-cols-2 gap-3 md:grid-cols-3 xl:grid-cols-6" data-sem-aviso>
            <CamposDeDatas periodo={periodo} mudar={setPeriodo} />
            <CamposDoGrupo cadastro={cadastro} grupo={grupo} mudar={setGrupo} />
          </div>
          <div className="flex flex-wrap gap-2">
            {atalhos.map(atalho => (
              <Botao key={atalho.id} variante="escritorio" onClick={() => setPeriodo(atalho)}>
                {atalho.rotulo}
              </Botao>
            ))}
          </div>
        </SecaoDaPagina>
      </AntesDaLista>
      {gravada && (
        <Aviso
          gravidade="certo"
          acoes={
            <>
              <Botao
                variante="escritorio"
                onClick={() =>
                  aoLancarFaltas(
                    gravada.pessoas.map(({ funcionarioId }) => funcionarioId),
                    gravada.periodo,
                  )
                }
              >
                Lançar faltas deste grupo
              </Botao>
              <Botao variante="escritorio" onClick={aoVerLotes}>
                Ver os lotes
              </Botao>
            </>
          }
        >
          {[`Último lote: ${emDias(gravada.dias)} de ${emPessoas(gravada.pessoas.length)}`, oQueMaisSeFez(gravada)]
            .filter(Boolean)
            .join('; ')}
          .
        </Aviso>
      )}
      {problema ? <Aviso papel="status">{problema}</Aviso> : <Conferencia {...conferencia} />}
      {previa && (
        <SecaoDaPagina className="flex flex-col gap-3">
          <div className="flex flex-wrap items-center justify-between gap-x-6 gap-y-2">
            <h2 className="text-sm font-semibold text-slate-900">
              A gravar: {emDias(escolhidas.reduce((soma, pessoa) => soma + diasAGravar(pessoa), 0))} de{' '}
              {emPessoas(escolhidas.length)}
            </h2>
            {possiveis.length > 0 && (
              <LinhaDeMarcar
                checked={todasMarcadas}
                aoMudar={() => setMarcados(todasMarcadas ? NENHUM : new Set(possiveis))}
                className="sm:flex-1"
              >
                Marcar todos ({possiveis.length})
              </LinhaDeMarcar>
            )}
            <AntesDaLista
              naFila
              tituloDosAvisos={
                previa.fora.length ? `${emPessoas(previa.fora.length)} fora do lote` : 'O que fica como está'
              }
              avisos={
                <>
                  <QuemFicaFora fora={previa.fora} />
                  {outras && <Aviso gravidade="info">Ficam como estão: {outras}.</Aviso>}
                </>
              }
            />
          </div>
          {/* No pé da tela, e só quando há quem gravar: em cima, a lista começaria fora dela. */}
          <div
            className={juntarClasses(
              'sticky bottom-0 z-10 order-last -mx-4 -mb-4 flex flex-col gap-2 rounded-b-lg border-t border-slate-200 bg-white px-4 py-3 sm:-mx-5 sm:-mb-5 sm:px-5',
              !escolhidas.length && 'hidden',
            )}
          >
            <p className="text-xs text-slate-600">
              Todo dia de trabalho sem batida de quem for marcado passa a contar como trabalhado.
            </p>
            <MotivoEBotao motivo={motivo} mudar={setMotivo} exemplo="Ex.: o posto ainda marca no relógio antigo">
              <Botao disabled={!direitos.gravar || ocupado || !motivo.trim()} onClick={gravarOLote}>
                Gravar presença
              </Botao>
            </MotivoEBotao>
          </div>
          {!linhas.length && <MensagemVazia message="Ninguém deste grupo entra no lote. Mude o grupo ou o período." />}
          <ListaLonga itens={linhas} idDe={({ funcionarioId }) => funcionarioId} alturaDoItem={53}>
            {pessoa => {
              const id = pessoa.funcionarioId
              // Adds and never removes, unlike alternarPessoa. The set is copied first because
              // React compares references and would ignore a change made in place.
              const incluir = () => setMarcados(new Set(marcados).add(id))
              return (
                <LinhaDaPessoaNoLote
                  pessoa={pessoa}
                  cadastro={cadastro}
                  escolhida={estaEscolhida(pessoa)}
                  podeLancarFalta={direitos.lancarFalta}
                  podeEditar={direitos.editar}
                  alternarPessoa={() => setMarcados(alternarNoConjunto(marcados, id))}
                  alternarHorario={() => {
                    // Touching the contract hours or an absence also marks the person; otherwise
                    // that choice would have no effect on the batch. Undoing the choice leaves the
                    // person marked.
                    incluir()
                    setComHorario(alternarNoConjunto(comHorario, id))
                  }}
                  alternarFalta={dia => {
                    incluir()
                    // Copies the map and replaces this person's set alone. The first absence has
                    // no set yet, so alternarNoConjunto receives undefined there.
                    setFaltas(new Map(faltas).set(id, alternarNoConjunto(faltas.get(id), dia)))
                  }}
                />
              )
            }}
          </ListaLonga>
        </SecaoDaPagina>
      )}
    </>
  )
}
