/*
 * Records absences for every combination of marked people and marked days. The group fields and
 * the people received from a batch only narrow the list on screen; the marks are kept apart, in
 * two sets. On recording, the tab asks about closed months, reads what may excuse a day, separates
 * the excused days and asks again if there are any. Then it records one absence at a time, so that
 * a failure can say how many were made.
 */
import { useMemo, useState } from 'react'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { alternarNoConjunto } from '@/data/empresa/alternar'
import { lerNaPagina } from '@/data/leituras/umaVez'
import { emLista, pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { type PedidoDeConfirmacao, pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { lerAlemDasBatidas } from '@/escalas/batidas/registrosDoPonto'
import { seNaoTemPosto } from '@/escalas/jornada/semPosto'
import { confirmarSeMesFechado } from '@/escalas/mesFechado/confirmarSeMesFechado'
import { pessoasDaFolhaManual } from '../../folhaManual/quemTemFolha'
import { CamposDoGrupo, MotivoEBotao } from '../campos'
import { pessoasDoGrupo, TODOS } from '../grupo'
import { emFaltasLancadas, erroQueDizAteOndeFoi, lancarFaltaDoLote } from '../presenca/gravarPresenca'
import { emDias, emPessoas } from '../resumoDoLote'
import type { PropsDaAba } from '../useGravacaoEmLote'
import { type DiasDaPessoa, faltasALancar } from './faltasALancar'
import { SeletorDeDiasDoMes } from './SeletorDeDiasDoMes'

/**
 * Closes both the confirmation and the error, since in either case an excused day is not recorded
 * from here.
 */
const PARA_DESCONTAR = 'Para descontar um deles, lance a falta na ficha da pessoa, em Frequência.'

/**
 * One line for each person, with the days that will be left out; accepting goes on with the
 * remaining ones.
 */
const semOsAbonados = (abonadas: readonly DiasDaPessoa[]): PedidoDeConfirmacao => ({
  titulo: 'Há dias já abonados',
  tom: 'atencao',
  mensagem: `Têm férias, atestado ou abono, e ficam de fora. ${PARA_DESCONTAR}`,
  detalhes: abonadas.map(({ nome, dias }) => ({ rotulo: nome, valor: emLista(dias.map(diaEMes)) })),
  confirmar: 'Lançar as outras faltas',
})

/** As pessoas de um lote recém-gravado: a lista abre só com elas. */
export interface GrupoRecebido {
  funcionarioIds: ReadonlySet<string>
  mes: Mes
}

/**
 * The received group sets only the starting month and restriction. Later changes to this prop do
 * not reach the state while the tab stays mounted.
 */
export function AbaDasFaltas({ cadastro, gravacao, recebido }: PropsDaAba & { recebido: GrupoRecebido | null }) {
  const { autor, direitos, ocupado, gravar } = gravacao
  const [mes, setMes] = useState(recebido?.mes ?? hoje().slice(0, 7))
  const [soEstes, setSoEstes] = useState(recebido?.funcionarioIds)
  const [grupo, setGrupo] = useState(TODOS)
  const [ids, setIds] = useState<ReadonlySet<string>>(new Set())
  const [dias, setDias] = useState<ReadonlySet<Dia>>(new Set())
  const [motivo, setMotivo] = useState('')
  // Only a missing set falls back to true; a person outside the set yields false, which ?? keeps.
  // Eligibility is then judged over the whole month, not over the marked days.
  const { elegiveis } = useMemo(() => {
    const funcionarios = pessoasDoGrupo(cadastro, grupo, mes).filter(({ id }) => soEstes?.has(id) ?? true)
    return pessoasDaFolhaManual({ ...cadastro, funcionarios, de: `${mes}-01`, ate: ultimoDiaDoMes(mes) })
  }, [cadastro, grupo, soEstes, mes])
  // Taken from the whole registry and not from the visible list: whoever was marked stays chosen,
  // and is recorded, even when a new search hides the row. The summary beside the button names
  // them all.
  const escolhidas = cadastro.funcionarios.filter(({ id }) => ids.has(id))
  // Three people and two days make 6. This is the count before excused days are taken out, so
  // fewer may end up recorded than the button announces.
  const total = escolhidas.length * dias.size

  // Marked days belong to the month being left, and would otherwise be recorded unseen; the marked
  // people remain.
  function mudarDeMes(outro: Mes) {
    setMes(outro)
    setDias(new Set())
  }
  // Null means that the person gave up at one of the questions, with nothing recorded. A text is
  // the success message, and failures are thrown to gravar.
  async function lancar(): Promise<string | null> {
    if (!(await confirmarSeMesFechado([...dias], escolhidas, pedirConfirmacao))) return null
    // ISO dates sort correctly as text. The button requires at least one day, which is what lets
    // the first and last be read without a check.
    const emOrdem = [...dias].sort()
    const periodo = { de: emOrdem[0]!, ate: emOrdem.at(-1)! }
    // Read at the moment of recording, over the whole span: marking days 3, 10 and 25 reads from 3
    // to 25.
    const registros = await lerAlemDasBatidas(lerNaPagina, periodo)
    const { aLancar, abonadas } = faltasALancar(escolhidas, emOrdem, registros)
    // Thrown before the confirmation, which offers to record the others: here there are no others.
    if (!aLancar.length) throw new Error(`Nada foi lançado: estes dias já estão abonados. ${PARA_DESCONTAR}`)
    if (abonadas.length && !(await pedirConfirmacao(semOsAbonados(abonadas)))) return null
    let feitas = 0
    try {
      for (const pessoa of aLancar)
        for (const dia of pessoa.dias) {
          // Counted only after the recording has finished. If the fourth of six fails, the count
          // is 3, those three stay recorded and the remaining ones are not tried.
          await lancarFaltaDoLote(pessoa.id, dia, motivo, autor)
          feitas++
        }
    } catch (erro) {
      throw erroQueDizAteOndeFoi(erro, feitas ? emFaltasLancadas(feitas) : '')
    }
    // Reached only when all were recorded; after a failure the people, days and reason stay on
    // screen.
    setIds(new Set())
    setDias(new Set())
    setMotivo('')
    return `${emFaltasLancadas(feitas)}.`
  }

  return (
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <SecaoDaPagina className="flex min-w-0 flex-col gap-3">
        <div className="grid grid-cols-2 gap-3">
          <CamposDoGrupo cadastro={cadastro} grupo={grupo} mudar={setGrupo} />
        </div>
        {soEstes && (
          <Aviso
            gravidade="info"
            acoes={
              <Botao variante="escritorio" onClick={() => setSoEstes(undefined)}>
                Mostrar todos
              </Botao>
            }
          >
            Só as pessoas do lote que você gravou. Marque quem faltou.
          </Aviso>
        )}
        <div className="max-h-96 overflow-y-auto">
          {!elegiveis.length && <MensagemVazia message="Ninguém neste grupo." />}
          <ListaLonga itens={elegiveis} idDe={({ ficha }) => ficha.id} alturaDoItem={56}>
            {({ ficha: { id, nome }, principal }) => (
              <LinhaDeMarcar
                checked={ids.has(id)}
                aoMudar={() => setIds(alternarNoConjunto(ids, id))}
                detalhe={principal.postoNome || seNaoTemPosto('sem lotação ativa')}
              >
                {nome}
              </LinhaDeMarcar>
            )}
          </ListaLonga>
        </div>
      </SecaoDaPagina>
      <SecaoDaPagina className="flex min-w-0 flex-col gap-3">
        <CartaoTitulo acoes={<CampoMes setas valor={mes} aoMudar={mudarDeMes} />}>Dias</CartaoTitulo>
        <SeletorDeDiasDoMes
          mes={mes}
          hoje={hoje()}
          marcados={dias}
          alternar={dia => setDias(alternarNoConjunto(dias, dia))}
        />
        <p className="text-sm text-slate-600">
          {total
            ? `${emDias(dias.size)} de ${emPessoas(escolhidas.length)}: ${escolhidas.map(({ nome }) => nome).join(', ')}.`
            : 'Marque quem faltou e em que dias.'}{' '}
          A falta vale acima das batidas, e se tira na ficha, em Frequência.
        </p>
        <p className="text-sm text-slate-600">
          Para abonar um dia a muita gente de uma vez, use "Zerar a escala…", em Escalas.
        </p>
        {!direitos.lancarFalta && <Aviso>Você não tem a permissão de lançar faltas.</Aviso>}
        <MotivoEBotao motivo={motivo} mudar={setMotivo} exemplo="Ex.: faltas apontadas no sistema antigo">
          <Botao disabled={!direitos.lancarFalta || !total || ocupado || !motivo.trim()} onClick={() => gravar(lancar)}>
            Lançar {pluralizar(total, 'falta', 'faltas')}
          </Botao>
        </MotivoEBotao>
      </SecaoDaPagina>
    </div>
  )
}
