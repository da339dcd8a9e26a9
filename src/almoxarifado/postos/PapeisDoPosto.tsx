/*
 * Lists the papers issued for a posto and lets the user reprint them, issue new ones, cancel them
 * or record that the client did not sign. A paper is a stored record with its own lines: issuing
 * saves it first and prints from what was saved, and reprinting reads the stored record rather
 * than the current assets. Cancelling and recording a missing signature only update fields of that
 * record, so it stays in the list. The state of the list reading is shared with the issuing
 * window, which needs the earlier papers to be loaded before it saves.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { dataHoraBr } from '@/data/calendario/textos'
import { updateItem } from '@/data/gravacao/itens'
import { type EstadoDaLeitura, estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { papelNaPropriaTela } from '@/data/papel/abrir'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Posto } from '@/escalas/tipos'
import { useAuth } from '@/sessao/contexto'
import { useMarcaDaEmpresa } from '../dados/useMarcaDaEmpresa'
import { useMarcaDoPosto } from '../dados/useMarcaDoPosto'
import { quantosPorExtenso } from '../saldos/quantidades'
import type { Ativo, PapelDeDesmobilizacao } from '../tipos'
import { emitirPapel } from './gravarPosto'
import { JanelaSemAssinatura } from './JanelaSemAssinatura'
import { abrirPapelDeDesmobilizacao } from './papelDeDesmobilizacao'
import { gruposParaSair, itensDaDesmobilizacao, itensEmCustodia } from './registroDoPapel'

type Tipo = PapelDeDesmobilizacao['tipo']

/**
 * Typed by `Tipo`, so a new kind of paper does not compile without its texts here. The keys also
 * generate the issuing buttons, in this order.
 */
const NOMES: Readonly<Record<Tipo, { botao: string; titulo: string; explica: string }>> = {
  custodia: {
    botao: 'Emitir custódia',
    titulo: 'Custódia',
    explica: 'O que é do cliente e a empresa guarda no posto.',
  },
  desmobilizacao: {
    botao: 'Emitir lista de saída',
    titulo: 'Saída do posto',
    explica: 'O que recolher, devolver e cobrar ao deixar o posto.',
  },
}
/**
 * Labels for the stored `situacao`. Cancelling writes 'cancelado' and registering a missing
 * signature writes 'recusado', which is why the latter reads "Sem assinatura".
 */
const SITUACOES = { emitido: 'Emitido', recusado: 'Sem assinatura', cancelado: 'Cancelado' } as const

interface Props {
  posto: Posto
  clienteNome: string | null
  ativos: readonly Ativo[]
  /**
   * Controls the issuing buttons and the actions menu. Reprinting does not depend on it.
   */
  podeEmitir: boolean
}

/** Os papéis que se assinam com o cliente. Reimpresso, cada um traz as linhas de quando saiu. */
export function PapeisDoPosto({ posto, clienteNome, ativos, podeEmitir }: Props) {
  const avisar = useToast()
  const marcaDe = useMarcaDaEmpresa()
  // Reads only this posto's papers, whatever their `situacao`, so cancelled ones are listed and
  // also reach the issuing window.
  const lidos = useCollection('patrimonio_papeis', onde('postoId', '==', posto.id))
  const { data: papeis } = lidos
  const leitura = estadoDasLeituras(lidos)
  // Doubles as the open flag: null keeps the issuing window unmounted, and a type both opens it
  // and chooses its texts and lines.
  const [emitindo, setEmitindo] = useState<Tipo | null>(null)
  // Holds the paper whose missing signature is being recorded; its id is used by the update below.
  const [semAssinatura, setSemAssinatura] = useState<PapelDeDesmobilizacao | null>(null)
  const { gravar } = useGravacao()

  // Custody takes its items directly, while the exit list first groups what has to leave. It is
  // called on the click, to refuse an empty paper, and again on each render while the window is
  // open, so the lines follow `ativos` until the paper is issued.
  const itensDe = (tipo: Tipo) =>
    tipo === 'custodia' ? itensEmCustodia(ativos, posto.id) : itensDaDesmobilizacao(gruposParaSair(ativos, posto.id))

  function reimprimir(doc: PapelDeDesmobilizacao) {
    // The brand comes from the company stored in the paper, so a reprint keeps it even if another
    // company serves the posto today.
    const marca = marcaDe(doc.empresaId)
    const problema = abrirPapelDeDesmobilizacao({ doc, marca, reimpressao: true, agoraMs: Date.now() })
    // `abrirPapelDeDesmobilizacao` reports a failure through its return value, not by throwing; a
    // reprint changes no record, so a notice is enough.
    if (problema) avisar(problema, 'error')
  }
  async function cancelar({ id, codigo }: PapelDeDesmobilizacao) {
    const certeza = await pedirConfirmacao({
      titulo: `Cancelar ${codigo}?`,
      mensagem: 'O papel continua na lista, marcado como cancelado.',
      tom: 'perigo',
      confirmar: 'Cancelar o papel',
      cancelar: 'Voltar',
    })
    // Giving up in the confirmation leaves the paper untouched.
    if (!certeza) return
    await gravar(
      async () => {
        // Only `situacao` changes. The lines, code and version remain, so a cancelled paper can
        // still be reprinted, while its menu disappears.
        await updateItem('patrimonio_papeis', id, { situacao: 'cancelado' })
        return 'Papel cancelado.'
      },
      'cancelar o papel',
      id,
    )
  }

  return (
    <section>
      <div className="mb-1 flex flex-wrap items-center justify-between gap-2">
        <h4 className="text-sm font-semibold text-slate-900">Papéis assinados com o cliente</h4>
        {podeEmitir && (
          <span className="flex flex-wrap gap-2">
            {(Object.keys(NOMES) as Tipo[]).map(tipo => (
              <Botao
                key={tipo}
                variante="escritorio"
                onClick={() =>
                  itensDe(tipo).length ? setEmitindo(tipo) : avisar('Não há item para este papel.', 'error')
                }
              >
                {NOMES[tipo].botao}
              </Botao>
            ))}
          </span>
        )}
      </div>
      {leitura.erro && <ErroComTentar mensagem={`Não consegui ler os papéis deste posto: ${leitura.erro}`} />}
      {!leitura.erro && !leitura.carregando && papeis.length === 0 && (
        <p className="text-sm text-slate-600">Nenhum papel emitido neste posto.</p>
      )}
      <ul className="divide-y divide-slate-100 text-sm">
        {papeis
          .toSorted((a, b) => b.emitidoEm.localeCompare(a.emitidoEm))
          .map(doc => (
            <li key={doc.id} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2">
              <span className="min-w-0 flex-1 basis-56">
                <span className="font-medium text-slate-900">
                  {NOMES[doc.tipo].titulo} · {doc.codigo}
                </span>
                <span className="block text-xs text-slate-600">
                  Versão {doc.versao} · {quantosPorExtenso(doc.totalItens, 'item', 'itens')} ·{' '}
                  {dataHoraBr(doc.emitidoEm)} por {doc.emitidoPorNome}
                </span>
              </span>
              <Selo tom={doc.situacao === 'recusado' ? 'atencao' : 'neutro'}>{SITUACOES[doc.situacao]}</Selo>
              <Botao variante="escritorio" onClick={() => reimprimir(doc)}>
                Reimprimir
              </Botao>
              {podeEmitir && doc.situacao !== 'cancelado' && (
                <MenuDeAcoes
                  variante="escritorio"
                  rotulo="Mais"
                  rotuloAcessivel={`Mais ações de ${doc.codigo}`}
                  itens={[
                    ...(doc.situacao === 'emitido'
                      ? [
                          {
                            id: 'sem-assinatura',
                            rotulo: 'O cliente não assinou',
                            // Offered only while the paper is 'emitido'. Once it is recorded as
                            // 'recusado', the menu keeps just the cancelling action.
                            aoClicar: () => setSemAssinatura(doc),
                          },
                        ]
                      : []),
                    { id: 'cancelar', rotulo: 'Cancelar', perigo: true, aoClicar: () => void cancelar(doc) },
                  ]}
                />
              )}
            </li>
          ))}
      </ul>
      {emitindo && (
        <JanelaDaEmissao
          posto={posto}
          clienteNome={clienteNome}
          papeis={papeis}
          leitura={leitura}
          tipo={emitindo}
          itens={itensDe(emitindo)}
          aoFechar={() => setEmitindo(null)}
        />
      )}
      {semAssinatura && (
        <JanelaSemAssinatura
          doc={semAssinatura}
          aoFechar={() => setSemAssinatura(null)}
          aoRegistrar={({ motivo, detalhe, presentes, comunicadoPor }) =>
            updateItem('patrimonio_papeis', semAssinatura.id, {
              situacao: 'recusado',
              recusaMotivo: motivo,
              recusaDetalhe: detalhe.trim(),
              recusaPresentes: presentes.trim(),
              recusaComunicadoPor: comunicadoPor.trim(),
              recusaEm: agoraEmISO(),
            })
          }
        />
      )}
    </section>
  )
}

/**
 * Takes the shared fields from `Props` so that their types cannot drift apart.
 */
interface PropsDaEmissao extends Pick<Props, 'posto' | 'clienteNome'> {
  tipo: Tipo
  itens: PapelDeDesmobilizacao['itens']
  /**
   * The posto's papers of both types, as read by the list; `emitirPapel` receives them along with
   * the new paper's data.
   */
  papeis: readonly PapelDeDesmobilizacao[]
  /**
   * The state of the reading that produced `papeis`. It has to come along because an empty array
   * alone does not tell "none issued" from "not read yet".
   */
  leitura: EstadoDaLeitura
  aoFechar: () => void
}

/**
 * Mounted only while a type is chosen, so each opening starts with a fresh name and date.
 */
function JanelaDaEmissao({ tipo, itens, posto, clienteNome, papeis, leitura, aoFechar }: PropsDaEmissao) {
  const { ator } = useAuth()
  const avisar = useToast()
  const marcaDe = useMarcaDaEmpresa()
  // A second reading that issuing depends on: `empresaDoPosto` decides which company goes on the
  // paper for today's date. Its state is combined with that of the papers before `guardar` runs.
  const { empresaDoPosto, leitura: deQuemServe } = useMarcaDoPosto()
  // Starts with the signed-in user's name, if there is one, and can be changed. Blank text is sent
  // as undefined, not as an empty name.
  const [responsavel, setResponsavel] = useState(ator?.nome ?? '')
  // The field appears only for 'desmobilizacao', so a custody paper is issued with this still
  // empty and sends undefined.
  const [dataPrevista, setDataPrevista] = useState<Dia | ''>('')
  const { gravar, gravando } = useGravacao()

  // Sem os que já saíram, não se sabe que versão é esta.
  const guardar = useDepoisDeLer(estadoDasLeituras(leitura, deQuemServe), () =>
    emitirPapel({
      tipo,
      posto,
      clienteNome,
      empresaId: empresaDoPosto({ postoId: posto.id, data: hoje() }),
      itens,
      papeis,
      autor: ator,
      responsavel: responsavel.trim() || undefined,
      dataPrevista: dataPrevista || undefined,
    }),
  )

  async function emitir() {
    // No clique: depois de gravar, o navegador já não a deixaria abrir.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    // Saving and opening share one `gravar`, so the button stays busy until the paper has been
    // handed to the window.
    const feito = await gravar(async () => {
      try {
        // The paper is drawn from the document that `guardar` returns, so what is printed matches
        // what was stored, including its code.
        const doc = await guardar()
        const problema = abrirPapelDeDesmobilizacao({ doc, marca: marcaDe(doc.empresaId), agoraMs: Date.now(), janela })
        // By now the paper is already saved, so a failure to open it is only a notice. The
        // callback still reports success and the window closes; the paper can be reprinted from
        // the list.
        if (problema) avisar(problema, 'error')
        return `${doc.codigo} emitido.`
      } catch (erro) {
        // Without this, a failed save would leave a blank tab behind. `janela` is null when the
        // paper opens on its own screen or when the browser refused the tab.
        janela?.close()
        // Thrown again so that `gravar` sees the failure; swallowing it here would make the
        // callback end as if nothing had gone wrong.
        throw erro
      }
    }, 'emitir o papel')
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title={NOMES[tipo].botao}
      subtitulo={`${posto.nome} · ${quantosPorExtenso(itens.length, 'item', 'itens')}`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Emitir', fazendo: 'Emitindo…', gravando, aoClicar: emitir }}
    >
      <div className="flex flex-col gap-4">
        <p className="text-sm text-slate-700">
          {NOMES[tipo].explica} As linhas ficam como estão agora, também quando se reimprime.
        </p>
        <GradeDoFormulario>
          <CampoForm label="Quem responde pela empresa">
            <CampoTexto value={responsavel} maxLength={120} aoMudar={setResponsavel} />
          </CampoForm>
          {tipo === 'desmobilizacao' && (
            <CampoForm label="Recolhimento em">
              <CampoData value={dataPrevista} aoMudar={setDataPrevista} />
            </CampoForm>
          )}
        </GradeDoFormulario>
      </div>
    </Janela>
  )
}
