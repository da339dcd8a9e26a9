/*
 * Collects everything needed to send a letter for signature: who takes part, in what order, what
 * is asked of them, the deadline and the reminder. The people live in plano.fila, and edits to
 * them pass through mudarFila, which replaces the list. The company's signer is the exception,
 * since its choice sits in a separate state and the fila has only a row marking its place. On
 * sending, the plan is validated first, and only a plan without problems reaches aoEnviar.
 * Problems from either step appear in the same alert.
 */
import { ArrowDown, ArrowUp } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useSetoresDeAssinatura } from '@/assinaturas/ajustes/useConfigAssinaturas'
import { MAXIMO_DO_CARGO, MAXIMO_DO_NOME } from '@/assinaturas/envelope/constantes'
import { CampoLembreteAutomatico, CampoPrazoEmDias } from '@/assinaturas/enviar/AssinaturaDaEmpresa'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { CartaDeApresentacao } from '../../tipos'
import { numeroDaCarta } from '../motivosDaCarta'
import { type ContatoSugerido, contatosDoClienteParaCarta } from './contatosDoClienteParaCarta'
import { EscolhaDaEmpresaNaCarta, empresaDaEscolha, SEM_ESCOLHA } from './EscolhaDaEmpresaNaCarta'
import {
  LEMBRETE_PADRAO_DA_CARTA,
  novoParticipante,
  type ParticipanteDaCarta,
  planoPadraoDaCarta,
  prazoPadraoDaCarta,
  ROTULOS_DE_QUEM,
  validarPlanoDaCarta,
} from './planoDaCarta'
import type { OpcoesDaCarta } from './rascunhoDaCarta'

const PEDIDOS = {
  ciencia: { rotulo: 'Ciência', titulo: 'Cada um confirma que recebeu a carta.' },
  assinatura: { rotulo: 'Assinatura', titulo: 'Cada um assina a carta.' },
}

const ORDENS = { paralela: 'Todos ao mesmo tempo', sequencial: 'Um depois do outro' }

/**
 * Moves one item to another position in a copy, leaving the state array untouched. With [a, b, c],
 * de 2 and para 1, c is taken out and put back at 1, giving [a, c, b]. Here de must be a valid
 * index, or undefined would be inserted.
 */
const trocar = <T,>(lista: readonly T[], de: number, para: number): T[] => {
  const nova = [...lista]
  const [item] = nova.splice(de, 1)
  nova.splice(para, 0, item!)
  return nova
}

interface PropsDoParticipante {
  participante: ParticipanteDaCarta
  nomeDoColaborador: string
  mudar: (mudanca: Partial<ParticipanteDaCarta>) => void
}

function DadosDoParticipante({ participante, nomeDoColaborador, mudar }: PropsDoParticipante) {
  const { quem, como, nome, cargo, email, celular } = participante
  // The collaborator's contact details come from the employee record, so this row offers no fields
  // for them; only the way of taking part can be changed.
  const daFicha = quem === 'colaborador'
  return (
    <GradeDoFormulario minimo={LARGURA_ESTREITA}>
      {daFicha ? (
        <p className="text-sm">
          <b>{nomeDoColaborador}</b> — recebe pelo e-mail ou celular da ficha.
        </p>
      ) : (
        <>
          <CampoForm label="Nome" required>
            <CampoTexto maxLength={MAXIMO_DO_NOME} value={nome} aoMudar={novo => mudar({ nome: novo })} />
          </CampoForm>
          <CampoForm label="Cargo">
            <CampoTexto maxLength={MAXIMO_DO_CARGO} value={cargo} aoMudar={novo => mudar({ cargo: novo })} />
          </CampoForm>
          <CampoForm label="E-mail">
            <CampoTexto type="email" value={email} aoMudar={novo => mudar({ email: novo })} />
          </CampoForm>
          <CampoForm label="Celular (WhatsApp)">
            <CampoTexto type="tel" value={celular} aoMudar={novo => mudar({ celular: novo })} />
          </CampoForm>
        </>
      )}
      <CampoForm label="Como participa">
        <Selecao
          value={como}
          onChange={({ target }) => mudar({ como: target.value as ParticipanteDaCarta['como'] })}
          opcoes={{ responde: 'Responde', testemunha: 'Assina como testemunha', copia: 'Só recebe a cópia' }}
        />
      </CampoForm>
    </GradeDoFormulario>
  )
}

interface Props {
  carta: CartaDeApresentacao
  aoFechar: () => void
  /** Responde o que mostrar na janela; nada, quando a carta saiu. */
  aoEnviar: (opcoes: OpcoesDaCarta) => Promise<string | undefined>
}

export function JanelaAssinarCarta({ carta, aoFechar, aoEnviar }: Props) {
  const { setores } = useSetoresDeAssinatura()
  const { data: cliente } = useDoc('clientes', carta.clienteId)
  const { data: contatos } = useDoc('contatos_dos_clientes', carta.clienteId)
  const [plano, setPlano] = useState(() => planoPadraoDaCarta())
  const [escolha, setEscolha] = useState(SEM_ESCOLHA)
  // Stays undefined until the user edits the field. Until then the field shows
  // prazoPadraoDaCarta(plano), which is worked out again as the plan changes, and undefined is
  // what gets sent as prazoDias.
  const [prazo, setPrazo] = useState<number>()
  // Copied so that the window's state is a separate object from the shared default.
  const [lembrete, setLembrete] = useState({ ...LEMBRETE_PADRAO_DA_CARTA })
  const [enviando, setEnviando] = useState(false)
  const [problemas, setProblemas] = useState<string[]>([])

  const { fila, pedido, ordem } = plano
  // Derived on each render instead of stored, so it follows both the choice and the sectors as
  // they load. It is null while the choice matches nobody.
  const empresa = empresaDaEscolha(escolha, setores)
  // There are no suggestions until the client has been read. The contacts may still be missing at
  // that point, and the list is worked out again when they arrive.
  const sugestoes = useMemo(() => (cliente ? contatosDoClienteParaCarta(cliente, contatos) : []), [cliente, contatos])
  // Gathers the e-mails and phones already in the fila, dropping empty ones so that a row not yet
  // filled in hides no suggestion.
  const jaEstao = new Set(fila.flatMap(({ email, celular }) => [email, celular].filter(Boolean)))
  const livres = sugestoes.filter(({ email, celular }) => !jaEstao.has(email || celular))
  const temEmpresa = fila.some(({ quem }) => quem === 'empresa')

  // Builds on the plano of the current render, so two calls within one handler would keep only the
  // second list.
  const mudarFila = (nova: ParticipanteDaCarta[]) => setPlano({ ...plano, fila: nova })
  const acrescentar = (participante: ParticipanteDaCarta) => mudarFila([...fila, participante])
  const acrescentarContato = ({ nome, cargo, email, celular }: ContatoSugerido) =>
    acrescentar(novoParticipante('cliente', { nome, cargo, email, celular }))
  // Merges by id and not by position, so an edit reaches the right person after rows have been
  // moved.
  const mudar = (id: string, mudanca: Partial<ParticipanteDaCarta>) =>
    mudarFila(fila.map(participante => (participante.id === id ? { ...participante, ...mudanca } : participante)))
  // Removing the company row leaves escolha as it was, so adding the row again brings back the
  // earlier choice.
  const remover = (id: string) => mudarFila(fila.filter(participante => participante.id !== id))

  async function enviar() {
    const doPlano = validarPlanoDaCarta(plano)
    // Set even when the list is empty, which clears the messages of the previous attempt before
    // the new one starts.
    setProblemas(doPlano)
    if (doPlano.length) return
    setEnviando(true)
    // The choice outlives its row, so temEmpresa decides whether it counts: without a company row
    // null goes out, even if somebody had been picked. A row with no valid choice also gives null,
    // and validarPlanoDaCarta is not told about it, since it receives only the plan.
    const falha = await aoEnviar({ plano, empresa: temEmpresa ? empresa : null, prazoDias: prazo, lembrete })
    // Runs only if aoEnviar settles with an answer. A caller that let it reject would leave the
    // main button busy, so failures have to arrive as text.
    setEnviando(false)
    if (falha) setProblemas([falha])
  }

  const cartaoDe = (participante: ParticipanteDaCarta, i: number) => {
    const { id, quem } = participante
    const rotulo = ROTULOS_DE_QUEM[quem]
    // passo is -1 to go up and 1 to go down. The buttons are disabled at the ends because splice
    // counts a negative index from the end: moving the first of [a, b, c] up would give [b, a, c].
    const mover = (passo: number) => mudarFila(trocar(fila, i, i + passo))
    // The participant's id is the key, so a row keeps its identity when the order changes. The
    // company row has its own remove action inside EscolhaDaEmpresaNaCarta, which is why
    // BotaoRemover is limited to 'cliente' and 'outro'; the collaborator's row offers no removal.
    return (
      <CartaoDeLinha
        key={id}
        titulo={ordem === 'sequencial' ? `${i + 1}º — ${rotulo}` : rotulo}
        acoes={
          <>
            {ordem === 'sequencial' && (
              <>
                <BotaoIcone title={`Subir ${rotulo}`} disabled={i === 0} onClick={() => mover(-1)}>
                  <ArrowUp aria-hidden size={16} />
                </BotaoIcone>
                <BotaoIcone title={`Descer ${rotulo}`} disabled={i === fila.length - 1} onClick={() => mover(1)}>
                  <ArrowDown aria-hidden size={16} />
                </BotaoIcone>
              </>
            )}
            {(quem === 'cliente' || quem === 'outro') && <BotaoRemover onClick={() => remover(id)} />}
          </>
        }
      >
        {quem === 'empresa' ? (
          <EscolhaDaEmpresaNaCarta valor={escolha} aoMudar={setEscolha} aoRemover={() => remover(id)} />
        ) : (
          <DadosDoParticipante
            participante={participante}
            nomeDoColaborador={carta.pessoa.nome}
            mudar={mudanca => mudar(id, mudanca)}
          />
        )}
      </CartaoDeLinha>
    )
  }

  return (
    <Janela
      open
      size="lg"
      title={`Assinatura eletrônica da carta nº ${numeroDaCarta(carta.numero)}`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Enviar para assinar', fazendo: 'Enviando…', gravando: enviando, aoClicar: enviar }}
    >
      <div className="flex flex-col gap-4">
        <GradeDoFormulario>
          <GrupoForm label="O que a carta pede">
            <Segmentos
              rotulo="O que a carta pede"
              valor={pedido}
              opcoes={PEDIDOS}
              aoMudar={novo => setPlano({ ...plano, pedido: novo })}
            />
          </GrupoForm>
          <GrupoForm label="Quando cada um recebe">
            <Segmentos
              rotulo="Quando cada um recebe"
              valor={ordem}
              opcoes={ORDENS}
              aoMudar={nova => setPlano({ ...plano, ordem: nova })}
            />
          </GrupoForm>
        </GradeDoFormulario>
        {fila.map(cartaoDe)}
        <div className="flex flex-wrap gap-2">
          {livres.map(contato => (
            <Botao key={contato.chave} variante="secundario" onClick={() => acrescentarContato(contato)}>
              {`+ ${contato.nome || contato.email || contato.celular} (${contato.setor})`}
            </Botao>
          ))}
          <Botao variante="secundario" onClick={() => acrescentar(novoParticipante('cliente'))}>
            + Pessoa do cliente
          </Botao>
          {!temEmpresa && (
            <Botao variante="secundario" onClick={() => acrescentar(novoParticipante('empresa'))}>
              + Assinatura da empresa
            </Botao>
          )}
          <Botao variante="secundario" onClick={() => acrescentar(novoParticipante('outro'))}>
            + Outra pessoa
          </Botao>
        </div>
        <NotaDoFormulario>
          O colaborador responde pelo link que recebe, e o cliente confirma o recebimento do mesmo jeito. Quem só recebe
          a cópia não precisa fazer nada.
        </NotaDoFormulario>
        <CampoPrazoEmDias dias={prazo ?? prazoPadraoDaCarta(plano)} aoMudar={setPrazo} />
        <CampoLembreteAutomatico lembrete={lembrete} aoMudar={setLembrete} />
        {problemas.length > 0 && (
          <Aviso gravidade="impede" papel="alert">
            {problemas.map(problema => (
              <p key={problema}>{problema}</p>
            ))}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
