/*
 * Lists the rounds being walked right now, one card for each, with a call link and the details on
 * a map. Executions marked as in progress are read live and matched by id with their rounds and
 * with the staff list. Those whose time has run out are left out, using a clock that moves on by
 * itself. The same list serves two layouts: comMapa gives a grid with the maps already open, and
 * without it each card has a button to open its own.
 */
import { onde } from '@nuvem/cliente/banco'
import { Phone } from 'lucide-react'
import { useState } from 'react'
import { useQuadroDaEquipe } from '@/cadastro/equipe/useQuadroDaEquipe'
import { horaDoInstante } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { execucaoVencida } from '../programar/rondaProgramacao'
import type { Ronda } from '../tipos'
import { DetalhesDaRonda } from './DetalhesDaRonda'
import type { RondaSemTrilha } from './rondaSemTrilha'

/** As que alguém está a fazer agora. */
export function RondasEmAndamento({ comMapa = false }: { comMapa?: boolean }) {
  const agora = useAgora()
  // The loading flag of this reading is awaited below because an execution without a known round
  // is kept in the list. Drawing before the rounds arrive would show expired executions for a
  // moment.
  const { data: rondas, carregando: lendoRondas } = useCollection('rondas')
  const { data, carregando, erro } = useCollection('rondas_sem_trilha', onde('status', '==', 'em_andamento'))
  // Used just for the phone number. Its loading and error are not looked at, so the cards do not
  // wait for the staff list and the call link appears when it arrives.
  const { data: pessoas } = useQuadroDaEquipe()
  const rondaPorId = mapaPorId(rondas)
  const pessoaPorId = mapaPorId(pessoas)

  // Tested before loading, so that a failed reading shows its message and retry instead of the
  // skeleton.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rondas em andamento')} />
  if (carregando || lendoRondas) return <Esqueleto linhas={3} altura="h-24" />
  // A que passou do tempo ninguém está a fazer: o servidor a encerra no próximo minuto.
  const abertas = data
    .filter(execucao => {
      const ronda = rondaPorId.get(execucao.rondaId)
      // Expiry can be judged only with the round at hand; when it is not found the execution stays
      // visible.
      return !ronda || !execucaoVencida(ronda, execucao, agora)
    })
    .toSorted((a, b) => compararTexto(a.rondaNome, b.rondaNome))
  if (!abertas.length)
    return <Vazio titulo="Ninguém está em ronda agora." dica="Cada ronda aparece aqui assim que começa no celular." />
  return (
    <ListaLonga
      itens={abertas}
      idDe={({ id }) => id}
      porBloco={12}
      alturaDoItem={comMapa ? 520 : 110}
      className={comMapa ? 'grid items-start gap-4 pb-4 xl:grid-cols-2' : 'flex flex-col gap-3 pb-3'}
    >
      {execucao => (
        <CartaoDaRonda
          execucao={execucao}
          ronda={rondaPorId.get(execucao.rondaId)}
          telefone={pessoaPorId.get(execucao.funcionarioId)?.tel}
          agora={agora}
          comMapa={comMapa}
        />
      )}
    </ListaLonga>
  )
}

interface PropsDoCartao {
  execucao: RondaSemTrilha
  /**
   * Undefined when the execution points to a round that is not in the collection; the card still
   * works, since name and counts come from the execution itself.
   */
  ronda: Ronda | undefined
  telefone: string | undefined
  agora: number
  comMapa: boolean
}

function CartaoDaRonda({ execucao, ronda, telefone, agora, comMapa }: PropsDoCartao) {
  // comMapa is just the initial value. With it true the toggle button is not drawn, so the details
  // stay open; with it false they are mounted on the first click and unmounted on closing.
  const [aberta, setAberta] = useState(comMapa)
  // A totalCheckpoints of 0 hides the progress text; with 3 passages and a total of 8 it reads "3
  // de 8 pontos". The phone is stripped of everything but digits and plus signs before it goes
  // into the tel: link.
  const { id, rondaNome, funcionarioNome, iniciadaEm, passagens, totalCheckpoints, inicioAutomatico } = execucao
  return (
    <article className="cartao flex flex-col gap-3">
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <div className="min-w-0 flex-1 basis-60">
          <h3 className="text-sm font-semibold text-slate-900">
            {rondaNome}
            {funcionarioNome && <span className="font-normal text-slate-600"> · {funcionarioNome}</span>}
          </h3>
          <p className="text-sm text-slate-600 tabular-nums">
            Começou às {horaDoInstante(iniciadaEm)}
            {totalCheckpoints > 0 && ` · ${passagens.length} de ${totalCheckpoints} pontos`}
          </p>
        </div>
        {inicioAutomatico && <Selo discreto>começou sozinha</Selo>}
        {telefone && (
          <a
            href={`tel:${telefone.replace(/[^\d+]/g, '')}`}
            title={`Ligar para ${funcionarioNome}`}
            className="alvo inline-flex items-center gap-1.5 rounded-md px-2 text-sm font-medium text-marca-700 hover:bg-marca-50"
          >
            <Phone aria-hidden size={15} />
            Ligar
          </a>
        )}
        {!comMapa && (
          <Botao variante="secundario" aria-expanded={aberta} onClick={() => setAberta(!aberta)}>
            {aberta ? 'Fechar o mapa' : 'Ver no mapa'}
          </Botao>
        )}
      </div>
      {aberta && <DetalhesDaRonda execucaoId={id} ronda={ronda} agora={agora} />}
    </article>
  )
}
