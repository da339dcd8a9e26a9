/*
 * Shows an event's term and lets the coordinator send it for signature, sign it for the company,
 * print it or save it as PDF. The term comes from useLeitura, whose key includes a counter;
 * raising the counter reads it again, and this is how the screen learns of new signatures and
 * links. Writes and deliveries run through gravar, whose gravando flag disables most of the
 * buttons meanwhile. Printing and the PDF don't use the term on screen: they fetch it anew through
 * lerDeNovo.
 */
import { FileDown, Printer, Share2 } from 'lucide-react'
import { useState } from 'react'
import { entregarTexto } from '@/data/aparelho/entregarTexto'
import { useLeitura } from '@/data/leituras/useLeitura'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDoLinkDoTermo } from '../noite/mensagens'
import { Assinada } from '../termo/Assinada'
import { dataHoraCurta } from '../termo/assinaturaDaEmpresa'
import { entregarLinkDaEmpresa } from '../termo/entregarLinkDaEmpresa'
import { FormularioDaAssinaturaDaEmpresa, type QuemAssinaPelaEmpresa } from '../termo/FormularioDaAssinaturaDaEmpresa'
import { imprimirTermo, montarTermoDoEvento, nomeDoPdfDoTermo } from '../termo/papelDoTermo'
import { RevisaoDoTermo } from '../termo/RevisaoDoTermo'
import { eventosAcao } from './eventosAcao'
import { fraseDoServidor } from './fraseDoServidor'

interface Props {
  eventoId: string
  /** Quem só olha o termo não manda link nem assina. */
  age: boolean
}

/** O termo da noite no celular do coordenador. */
export function TermoNoApp({ eventoId, age }: Props) {
  const { ator } = useAuth()
  // Part of the reading key: going from 0 to 1 turns "abc 0" into "abc 1" for an event abc, which
  // makes it a different reading.
  const [vez, setVez] = useState(0)
  // atual tells how the present reading went, while ultimoValor keeps the last term obtained. That
  // is why a failed re-read can show its error above a term that is still on screen.
  const { atual, ultimoValor } = useLeitura(`${eventoId} ${vez}`, () => eventosAcao({ acao: 'termo', eventoId }))
  const [assinando, setAssinando] = useState(false)
  // Only changes the label of the company link button. gravando alone wouldn't do, since it is
  // also true while other actions run.
  const [preparando, setPreparando] = useState(false)
  const { gravar, gravando } = useGravacao({ frase: (erro, falha) => fraseDoServidor(erro, falha) })
  const recarregar = () => setVez(vez + 1)
  const termo = ultimoValor?.termo
  const orgId = ator?.orgId ?? ''

  // Without any term there is either an error with a retry or the waiting text. The functions
  // below count on termo being present, and the hooks must stay above this return, because React
  // needs the same hooks in the same order on every render.
  if (!termo)
    return atual?.erro ? (
      <ErroComTentar mensagem={fraseDoServidor(atual.erro, 'Não consegui abrir o termo.')} aoTentar={recarregar} />
    ) : (
      <p className="text-sm text-slate-600">Abrindo o termo…</p>
    )

  const linkEmpresaAte = ultimoValor?.linkEmpresaAte
  const { localNome, data, emissora, assinaturaLocal, assinaturaEmpresa } = termo
  const mandarACasa = () =>
    gravar(async () => {
      // The promise is passed on without being awaited, so entregarTexto is called with no wait
      // inside this callback. Browsers tie sharing and clipboard writes to a recent user gesture,
      // and waiting for the token first could use that time up.
      const texto = eventosAcao({ acao: 'termoLink', eventoId }).then(({ token = '' }) =>
        mensagemDoLinkDoTermo({ localNome, data, orgId, eventoId, token }),
      )
      const como = await entregarTexto(texto, 'Termo de execução do serviço')
      // Only a copy gets a message telling the person what to do next; any other outcome returns
      // an empty text.
      return como === 'copiado' ? 'Link copiado! Cole no WhatsApp do responsável da casa.' : ''
    }, 'Não consegui gerar o link.')

  async function mandarAEmpresa() {
    setPreparando(true)
    await gravar(() => {
      // As with the link for the house, the pending promise itself is handed over, not its result.
      const link = eventosAcao({ acao: 'termoLinkEmpresa', eventoId })
      return entregarLinkDaEmpresa({ empresa: emissora.nome, localNome, data, orgId, eventoId }, link)
    }, 'Não consegui gerar o link.')
    setPreparando(false)
    // Reading again brings linkEmpresaAte up to date, so the notice about a link already sent
    // appears with its new expiry.
    recarregar()
  }

  // Returns the term straight from the server's answer, since the termo variable in this closure
  // still belongs to the render in which the button was pressed. It also refreshes the screen, so
  // what is seen catches up with what is printed.
  async function lerDeNovo() {
    const { termo: deAgora } = await eventosAcao({ acao: 'termo', eventoId })
    recarregar()
    return deAgora!
  }

  const salvarPdf = () =>
    gravar(async () => {
      // Loaded only when someone asks for a PDF, which keeps the PDF code out of the initial load
      // of this screen.
      const { exportarPdf } = await import('@/data/pdf/pdfDoDocumento')
      // A signature made after the screen was opened gets into the PDF this way. Content and file
      // name both come from this same reading.
      const deAgora = await lerDeNovo()
      const entrega = await exportarPdf(montarTermoDoEvento(deAgora), nomeDoPdfDoTermo(deAgora))
      return entrega === 'baixado'
        ? 'PDF salvo nos downloads deste aparelho — este aparelho não abre o compartilhar.'
        : ''
    }, 'Não consegui gerar o PDF do termo.')

  // The form receives gravar's result, so it can tell how the signing went. The re-read comes
  // before that return; once it brings assinaturaEmpresa, the signed block takes the place of the
  // form.
  async function assinar(quem: QuemAssinaPelaEmpresa, rubricaDataUrl: string) {
    const assinou = await gravar(async () => {
      await eventosAcao({ acao: 'assinarEmpresa', eventoId, ...quem, rubricaDataUrl })
      return 'Termo assinado pela empresa.'
    }, 'Não consegui gravar a assinatura.')
    recarregar()
    return assinou
  }

  // Without age, the sending and signing controls disappear, but checking again, printing and
  // saving remain. The link for the house also goes away once assinaturaLocal exists, and the
  // company's form gives way to its signature.
  return (
    <div className="flex flex-col gap-4">
      {atual?.erro && (
        <Aviso papel="status">
          {fraseDoServidor(atual.erro, 'Não consegui abrir o termo.')} Este é o que já se tinha lido.
        </Aviso>
      )}
      <SecaoDaPagina className="flex flex-col gap-4">
        <RevisaoDoTermo {...termo} cor="inherit" />
        {assinaturaLocal ? (
          <Assinada titulo="Assinado pela casa" assinatura={assinaturaLocal} aoAnular={null} />
        ) : (
          <p className="text-sm text-amber-700">A casa ainda não assinou.</p>
        )}
        <div className="flex flex-wrap gap-2">
          {age && !assinaturaLocal && (
            <Botao icone={<Share2 aria-hidden size={16} />} disabled={gravando} onClick={() => void mandarACasa()}>
              Mandar o link à casa
            </Botao>
          )}
          <Botao variante="secundario" onClick={recarregar}>
            Conferir de novo
          </Botao>
          <Botao
            variante="secundario"
            icone={<Printer aria-hidden size={16} />}
            disabled={gravando}
            onClick={() => void gravar(() => imprimirTermo(lerDeNovo), 'Não consegui montar o termo para imprimir.')}
          >
            Imprimir
          </Botao>
          <Botao
            variante="secundario"
            icone={<FileDown aria-hidden size={16} />}
            disabled={gravando}
            onClick={() => void salvarPdf()}
          >
            Salvar em PDF
          </Botao>
        </div>
      </SecaoDaPagina>
      <SecaoDaPagina className="flex flex-col gap-3">
        {assinaturaEmpresa ? (
          <>
            <Assinada titulo="Assinado pela empresa" assinatura={assinaturaEmpresa} aoAnular={null} />
            <p className="text-sm text-slate-600">Para trocar esta assinatura, fale com a central.</p>
          </>
        ) : (
          <>
            <h3 className="font-semibold text-slate-900">Assinatura da empresa</h3>
            <p className="text-sm text-slate-600">
              Você, coordenador do evento, assina o termo como responsável pela empresa. Ele sai com as duas
              assinaturas: a da casa e a sua.
            </p>
            {age &&
              (assinando ? (
                <FormularioDaAssinaturaDaEmpresa
                  ocupado={gravando}
                  aoAssinar={assinar}
                  aoFechar={() => setAssinando(false)}
                />
              ) : (
                <div className="flex flex-wrap gap-2">
                  <Botao onClick={() => setAssinando(true)}>Assinar agora</Botao>
                  <Botao variante="secundario" disabled={gravando} onClick={() => void mandarAEmpresa()}>
                    {preparando ? 'preparando…' : 'Mandar link para assinar no celular'}
                  </Botao>
                  {linkEmpresaAte && (
                    <p className="w-full text-sm text-slate-600">
                      Já há um link enviado, válido até {dataHoraCurta(linkEmpresaAte)}. Mandar de novo gera um link
                      novo, e o anterior deixa de valer.
                    </p>
                  )}
                </div>
              ))}
          </>
        )}
      </SecaoDaPagina>
    </div>
  )
}
