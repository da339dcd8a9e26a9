/*
 * Puts a button on the page that opens a dialog for client, post, days and hours, and turns the
 * answer into a rounds report. The choices come from collections that include former values, so a
 * round is offered under each client it has belonged to. Confirming runs abrir, which checks the
 * form, opens a blank tab while still inside the click and hands it to montar. There the
 * executions, map backgrounds and fitted tracks are read in that order, because each step narrows
 * or feeds the next, and abrirRelatorioDeRondas receives the result.
 */
import { onde } from '@nuvem/cliente/banco'
import { CAMPO_ID } from '@nuvem/comum/consulta'
import { recusarSe } from '@nuvem/comum/erros'
import { FileText } from 'lucide-react'
import { useState } from 'react'
import { diasEntre, type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { lerComValores, lerUmaVez } from '@/data/leituras/umaVez'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { encaixarVariasTrilhas } from '@/data/mapa/vias/encaixarTrilha'
import { papelNaPropriaTela } from '@/data/papel/abrir'
import { type ComPassado, tudoOQueValeu } from '@/data/passado/passado'
import { compararTexto, pluralizar } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { periodoValido } from '@/data/ui/listas/periodo'
import { Botao } from '@/data/ui/pagina/Botao'
import { usePostosComOsDeAntes } from '@/escalas/postos/usePostosComOsDeAntes'
import { marcaDaIdentidade } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { useRondasComAsDeAntes } from '../programar/useRondasComAsDeAntes'
import type { Ronda } from '../tipos'
import { buscarMapasDeFundo } from './mapasDeFundo'
import { bemAntesDe, chegouAte } from './noitesDaRonda'
import { abrirRelatorioDeRondas } from './papel/relatorioDeRondas'

/** Cada ronda vai com o caminho dela: um mês de um cliente grande já é pesado para um papel. */
const MAXIMO_DE_DIAS = 31

interface Props {
  /** Na tela que já é de um cliente, só falta dizer o período. */
  deQuem?: { clienteId: string; postoId: string; periodo: Periodo }
}

/** Também os de antes: o papel de quando ela era deles ainda se tira. */
const foiDoPosto = (ronda: Ronda & ComPassado, postoId: string): boolean =>
  tudoOQueValeu(ronda, 'postoId').includes(postoId)

/** As rondas de um cliente num período, no papel. */
export function BotaoDoRelatorio({ deQuem }: Props) {
  // The dialog is mounted only while open, so its readings start on demand and each opening begins
  // with fresh fields.
  const [aberta, setAberta] = useState(false)
  return (
    <>
      <Botao variante="secundario" icone={<FileText aria-hidden size={16} />} onClick={() => setAberta(true)}>
        Relatório
      </Botao>
      {aberta && <PedirRelatorio deQuem={deQuem} aoFechar={() => setAberta(false)} />}
    </>
  )
}

function PedirRelatorio({ deQuem, aoFechar }: Props & { aoFechar: () => void }) {
  const identidade = useIdentidadeVisual()
  const dasRondas = useRondasComAsDeAntes()
  const dosClientes = useCollection('clientes')
  const dosPostos = usePostosComOsDeAntes()
  const { data: rondas } = dasRondas
  const { data: clientes } = dosClientes
  const { data: postos } = dosPostos
  // deQuem only seeds these fields: a prop that changes while the dialog is open does not reach
  // them.
  const [clienteId, setCliente] = useState(deQuem?.clienteId ?? '')
  const [postoId, setPosto] = useState(deQuem?.postoId ?? '')
  const [periodo, setPeriodo] = useState(deQuem?.periodo ?? { de: somarDias(hoje(), -1), ate: hoje() })
  const [horas, setHoras] = useState({ de: '00:00', ate: '23:59' })

  // One entry per client the round has had. A round that passed from A to B gives two entries and
  // is counted in both groups.
  const deCada = rondas.flatMap(ronda => tudoOQueValeu(ronda, 'clienteId').map(de => ({ de, ronda })))
  const porCliente = agruparPor(deCada, ({ de }) => de)
  const doCliente = (porCliente.get(clienteId) ?? []).map(({ ronda }) => ronda)
  // foiDoPosto looks at the whole history of the round, not just the stretch it spent with the
  // chosen client.
  const postosDoCliente = postos.filter(({ id }) => doCliente.some(ronda => foiDoPosto(ronda, id)))
  const cliente = clientes.find(({ id }) => id === clienteId)

  // Gives back the answer of abrirRelatorioDeRondas, which abrir passes to recusarSe, so a message
  // in it counts as a refusal.
  async function montar(janela: Window | null) {
    const { de, ate } = periodo
    const deste = onde('clienteId', '==', clienteId)
    const entre = (dias: Periodo) => [deste, onde('data', '>=', dias.de), onde('data', '<=', dias.ate)]
    // Executions that began long before the first day may still have been running in it. They are
    // sifted here with chegouAte, and only the ids that reach de are then read from
    // rondas_execucoes.
    const antigas = await lerUmaVez('rondas_sem_trilha', ...entre(bemAntesDe(de)))
    const longas = antigas.filter(execucao => chegouAte(execucao, de)).map(({ id }) => id)
    // The two results are joined without removing duplicates, so the days given by bemAntesDe must
    // not overlap the range that starts on the eve of de.
    const lidas = await Promise.all([
      lerComValores('rondas_execucoes', CAMPO_ID, longas),
      // As noites das pontas começam na véspera e acabam no dia seguinte.
      lerUmaVez('rondas_execucoes', ...entre({ de: somarDias(de, -1), ate: somarDias(ate, 1) })),
    ])
    // Filters by the post recorded in the execution itself, which stays right after the round
    // moves to another post. An empty postoId lets them all through.
    const execucoes = lidas.flat().filter(execucao => !postoId || execucao.postoId === postoId)
    // Maps and routes are fetched only for executions dated inside the period. For 5 to 7 March,
    // one dated the 4th still goes to the report in execucoes but gets no background or route.
    // Plain string comparison works because ISO dates sort in calendar order.
    const listadas = execucoes.filter(({ data }) => data >= de && data <= ate)
    const fundos = await buscarMapasDeFundo(listadas.map(({ id }) => id))
    // Quem fica num ponto não anda pelas ruas.
    const naRua = listadas.filter(({ id, regra }) => fundos.get(id) && regra?.tipo !== 'permanencia')
    // The routes are awaited while the argument is being built, so the report opens only after
    // they are ready. A cleared hour field falls back to the start or the end of the day.
    return abrirRelatorioDeRondas(
      {
        clienteId,
        clienteNome: cliente?.nome ?? '',
        postoId,
        postoNome: postos.find(({ id }) => id === postoId)?.nome ?? null,
        inicio: de,
        fim: ate,
        horaDe: horas.de || '00:00',
        horaAte: horas.ate || '23:59',
        rondas: doCliente.filter(ronda => !postoId || foiDoPosto(ronda, postoId)),
        execucoes,
        layout: marcaDaIdentidade(identidade),
        fundos,
        rotas: await encaixarVariasTrilhas(naRua),
      },
      janela,
    )
  }

  // Tied to the three readings because montar takes the names and the rounds from them. The
  // refusals come before the tab is opened, so an incomplete form leaves no blank tab behind.
  const abrir = useDepoisDeLer(estadoDasLeituras(dasRondas, dosClientes, dosPostos), async () => {
    recusarSe(!clienteId && 'Escolha o cliente.')
    recusarSe(!periodoValido(periodo) && 'Confira os dias do período.')
    // The limit compares a distance between dates: 1 to 31 March is 30 apart and passes, 1 March
    // to 1 April is 31 apart and is refused.
    recusarSe((diasEntre(periodo.de, periodo.ate) ?? 0) >= MAXIMO_DE_DIAS && `Escolha até ${MAXIMO_DE_DIAS} dias.`)
    // Aberta no clique: depois das leituras, o navegador a bloquearia.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    if (janela) janela.document.body.textContent = 'Montando o relatório de rondas…'
    try {
      recusarSe(await montar(janela))
      return 'Relatório aberto.'
    } catch (erro) {
      // Otherwise the tab would stay forever on the waiting text. There is none to close when the
      // report uses its own screen or the browser gave no window. The error goes on so that the
      // action still ends as failed.
      janela?.close()
      throw erro
    }
  })

  return (
    <JanelaDeAcao
      title="Relatório de rondas"
      principal={{ rotulo: 'Abrir relatório', oQueSeFazia: 'montar o relatório', fazer: abrir }}
      aoFechar={aoFechar}
    >
      {!deQuem && (
        <CampoForm label="Cliente" required>
          <Selecao
            value={clienteId}
            vazio="Escolha o cliente"
            opcoes={clientes
              .filter(({ id }) => porCliente.has(id))
              .toSorted((a, b) => compararTexto(a.nome, b.nome))
              .map(({ id, nome }) => ({
                id,
                nome: `${nome} (${pluralizar(porCliente.get(id)!.length, 'ronda', 'rondas')})`,
              }))}
            aoEscolher={id => {
              setCliente(id)
              // The old post belongs to the previous client; kept, it would filter the new
              // client's executions down to the wrong post.
              setPosto('')
            }}
          />
        </CampoForm>
      )}
      {postosDoCliente.length > 1 && (
        <CampoForm label="Posto">
          <Selecao value={postoId} vazio="Todos" opcoes={postosDoCliente} aoEscolher={setPosto} />
        </CampoForm>
      )}
      <div className="grid grid-cols-2 gap-3">
        <CampoForm label="De">
          <CampoData value={periodo.de} max={hoje()} aoMudar={de => setPeriodo({ ...periodo, de })} />
        </CampoForm>
        <CampoForm label="Até">
          <CampoData value={periodo.ate} max={hoje()} aoMudar={ate => setPeriodo({ ...periodo, ate })} />
        </CampoForm>
        <CampoForm label="Das">
          <CampoHora value={horas.de} aoMudar={de => setHoras({ ...horas, de })} />
        </CampoForm>
        <CampoForm label="Às">
          <CampoHora value={horas.ate} aoMudar={ate => setHoras({ ...horas, ate })} />
        </CampoForm>
      </div>
    </JanelaDeAcao>
  )
}
