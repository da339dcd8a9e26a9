/*
 * Shows one recorded stock document in a drawer, with its lines, proof, receipt actions and
 * reversal. `DetalheDoDocumento` reads the document by id and hands it to `Documento`, which
 * derives what the signed-in person may see and do. Opening the linked reversal or original
 * changes the id in state, so the same drawer reads another document. Printing and the PDF share
 * one request and are tied to the reading that supplies the holder's mark. The reversal goes
 * through `chamarAlmoxarifado`, not through a direct write from here.
 */
import { recusarSe } from '@nuvem/comum/erros'
import { FileDown, Printer } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { ehDiaIso, somarDias } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { useDepoisDeLer } from '@/data/leituras/useDepoisDeLer'
import { ParaConferir } from '@/data/offline/ParaConferir'
import { juntarClasses } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { permissaoDoMovimento } from '@/sessao/permissoes/acoes'
import { atorPode } from '@/sessao/permissoes/ator'
import { imprimirComprovante, pdfDoComprovante } from '../comprovar/comprovante'
import { FotoDoMomento } from '../comprovar/FotoDoMomento'
import { podeVerValoresDoAlmox } from '../dados/podeVerValoresDoAlmox'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { useMarcaDeQuemTem } from '../dados/useMarcaDeQuemTem'
import { CamposEmPares } from '../itens/CamposEmPares'
import { MiniaturaDoItem } from '../itens/MiniaturaDoItem'
import { dataDoAlmox, dataHoraDoAlmox, dinheiroDoAlmox, unidadeNoPlural } from '../itens/textosDoItem'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { resumoDaComprovacao } from '../saldos/comprovacao'
import { diaEmQueFoi, quandoFoi } from '../saldos/documentosQueValem'
import { formatarQuantidade } from '../saldos/quantidades'
import { contraparteDoDocumento, tituloDoDocumento } from '../saldos/textosDoDocumento'
import { CONDICOES_DA_DEVOLUCAO, rotuloDoMotivo, rotuloDoTipo, tomDoTipo } from '../saldos/vocabulario'
import type { DocumentoDoAlmoxarifado, LinhaDoDocumento } from '../tiposDoMaterial'
import { valorDaLinha, valorDoDocumento } from './valorDoDocumento'

/** O CA, os prazos e o lote da linha, no que se aplica a ela. */
export function detalheDaLinha(documento: DocumentoDoAlmoxarifado, linha: LinhaDoDocumento): string {
  const { ca, caValidade, devolverAte, vidaUtilDias, lote, validadeLote } = linha
  // The replacement date counts from the day the movement happened, not from today, so reopening
  // an old document gives the same date.
  const dia = diaEmQueFoi(documento)
  // The life in days must be a positive whole number before it reaches `somarDias`; zero,
  // fractions and missing values give no replacement date. On an issue of 10 March with a life of
  // 30 days, the text says 9 April.
  const temVida = documento.tipo === 'saida' && !!vidaUtilDias && Number.isInteger(vidaUtilDias) && vidaUtilDias > 0
  // A line without a recorded condition is read as "bom". The label is worked out for any type but
  // shown just for returns.
  const estado = CONDICOES_DA_DEVOLUCAO.find(({ valor }) => valor === (linha.estado ?? 'bom'))?.rotulo
  // Each part is either text or a falsy value, and the filter removes the latter so no stray
  // separator remains. A line with CA 123 and lot A7 but no dates gives "CA 123 · lote A7"; one
  // with nothing to tell gives an empty string, and its paragraph is not drawn.
  return [
    ca && `CA ${ca}${ehDiaIso(caValidade) ? ` (validade ${dataDoAlmox(caValidade)})` : ''}`,
    devolverAte && `devolver até ${dataDoAlmox(devolverAte)}`,
    temVida && `próxima troca ${dataDoAlmox(somarDias(dia, vidaUtilDias))}`,
    lote && `lote ${lote}`,
    validadeLote && `validade ${dataDoAlmox(validadeLote)}`,
    documento.tipo === 'devolucao' && estado,
  ]
    .filter(Boolean)
    .join(' · ')
}

interface PropsDaLinha {
  documento: DocumentoDoAlmoxarifado
  linha: LinhaDoDocumento
  cadastro: CadastroDoAlmox
  veValores: boolean
}

function Linha({ documento, linha, cadastro, veValores }: PropsDaLinha) {
  // May be undefined when the item is not in the register. What the line recorded comes first for
  // name, category and photo, and the register fills the gaps, so a later change to the item does
  // not rewrite what the document shows.
  const item = cadastro.itensPorId.get(linha.itemId)
  const { quantidade, foto } = linha
  // Null hides the value, while a value of 0 is still printed, which is why the markup compares
  // with null instead of testing truthiness.
  const valor = veValores ? valorDaLinha(documento.tipo, linha) : null
  const detalhe = detalheDaLinha(documento, linha)
  return (
    <li className="flex items-start gap-3 py-2.5">
      <MiniaturaDoItem item={{ categoria: linha.categoria ?? item?.categoria, fotos: foto ? [foto] : item?.fotos }} />
      <div className="min-w-0 flex-1">
        <p className="text-sm font-medium break-words text-slate-900">
          {linha.nome || item?.nome || 'Item'}
          {linha.tamanho && ` · ${linha.tamanho}`}
        </p>
        {detalhe && <p className="text-xs text-slate-600">{detalhe}</p>}
      </div>
      <div className="shrink-0 text-right text-sm tabular-nums">
        <span className={juntarClasses('font-medium', quantidade < 0 ? 'text-red-700' : 'text-slate-900')}>
          {documento.tipo === 'ajuste' && quantidade > 0 && '+'}
          {formatarQuantidade(quantidade)} {unidadeNoPlural(linha.unidade || 'un', quantidade)}
        </span>
        {valor !== null && <p className="text-xs text-slate-600">{dinheiroDoAlmox(valor)}</p>}
      </div>
    </li>
  )
}

/**
 * Asks for a reason and requests the reversal. The server call answers with the number of the new
 * document, which goes into the success text along with the reversed one.
 */
function JanelaDoEstorno({ documento, aoFechar }: { documento: DocumentoDoAlmoxarifado; aoFechar: () => void }) {
  const [motivo, setMotivo] = useState('')
  return (
    <JanelaDeAcao
      title={`Estornar ${documento.numero}`}
      aoFechar={aoFechar}
      fraseDoErro={erro => (erro as Error).message}
      principal={{
        rotulo: 'Estornar',
        oQueSeFazia: 'estornar o documento',
        // The text returned here is the success message; a rejected call is worded by
        // `fraseDoErro`, which takes the error's own message.
        async fazer() {
          const { numero } = await chamarAlmoxarifado({ acao: 'estornar', documentoId: documento.id, motivo })
          return `${documento.numero} estornado pelo documento ${numero}.`
        },
      }}
    >
      <p>
        O estoque volta ao que era antes deste documento, com um documento contrário, menos no que uma contagem já
        acertou depois dele. Os dois continuam na lista, e um estorno não se desfaz.
      </p>
      <CampoForm label="Por quê" required>
        <CaixaDeTexto rows={3} maxLength={500} value={motivo} aoMudar={setMotivo} />
      </CampoForm>
    </JanelaDeAcao>
  )
}

interface Props {
  /**
   * Used as the starting point only: later changes to this prop do not move the drawer, because
   * the open id is kept in state.
   */
  id: string
  /** Acabou de ser gravado. */
  recem?: boolean
  cadastro: CadastroDoAlmox
  aoFechar: () => void
}

export function DetalheDoDocumento({ id, recem = false, cadastro, aoFechar }: Props) {
  // Do estorno se vai ao estornado, e de volta.
  const [aberto, setAberto] = useState(id)
  // Follows `aberto`, not `id`, so going to the linked document starts a reading of that one. A
  // document at hand is shown before `carregando` or `erro` is looked at.
  const { data: documento, carregando, erro, semCopia } = useDoc('almox_documentos', aberto)
  // The key remounts the content for each document, so an open reversal window does not carry over
  // to the next one. The "just recorded" notice belongs to the first id: it goes away on the
  // linked document and comes back on return.
  if (documento)
    return (
      <Documento
        key={documento.id}
        documento={documento}
        recem={recem && aberto === id}
        cadastro={cadastro}
        aoAbrir={setAberto}
        aoFechar={aoFechar}
      />
    )
  // No document yet: a skeleton while it loads, then the explanation of why it does not appear.
  return (
    <Gaveta aberto titulo="Documento" aoFechar={aoFechar}>
      {carregando ? (
        <Esqueleto linhas={6} />
      ) : (
        <Aviso papel="alert">
          {porQueNaoAparece(
            { erro, semCopia },
            'este documento',
            'Este documento não existe mais, ou não é de quem você atende.',
          )}
        </Aviso>
      )}
    </Gaveta>
  )
}

/**
 * Takes the document already read in place of its id, plus the way to move to a linked one.
 */
interface PropsDoDocumento extends Omit<Props, 'id'> {
  documento: DocumentoDoAlmoxarifado
  aoAbrir: (id: string) => void
}

function Documento({ documento, recem, cadastro, aoAbrir, aoFechar }: PropsDoDocumento) {
  const { ator } = useAuth()
  const { gravar } = useGravacao()
  const { tipo, destino, assinatura, confirmacaoFacial, fotoComprovacao, estornadoPor, estornaDocumentoId } = documento
  // The mark is asked for the day of the movement in the local time zone, so the receipt reflects
  // that day rather than the day it is printed. `leitura` is passed to both receipt actions below.
  const { marca, leitura } = useMarcaDeQuemTem(destino, diaNoFuso(quandoFoi(documento)))
  const [estornando, setEstornando] = useState(false)
  const veValores = podeVerValoresDoAlmox(ator)
  // A document can be reversed once, and a reversal cannot itself be reversed. Beyond that,
  // someone must be signed in and hold the permission tied to this type of movement.
  const podeEstornar =
    !estornadoPor && !estornaDocumentoId && !!ator && atorPode(ator, permissaoDoMovimento(tipo) ?? '')
  const { nome, apoio } = contraparteDoDocumento(documento)
  // The summary receives just whether a photo and a signature exist, not their content; a photo
  // record without a path counts as no photo, and its reason is passed along.
  const comprovacao = resumoDaComprovacao(confirmacaoFacial, {
    temFoto: !!fotoComprovacao?.caminho,
    temDesenho: !!assinatura,
    motivoSemFoto: fotoComprovacao?.motivo,
  })
  // Shared by print and PDF so both carry the same mark and the same rule on showing values.
  const pedido = { documento, marca, comValores: veValores }

  // Printing reports a problem through its result, which `recusarSe` turns into a refusal for
  // `gravar`. Returning null leaves no success text.
  const imprimir = useDepoisDeLer(leitura, async () => {
    recusarSe(await imprimirComprovante(pedido))
    return null
  })
  // Here the failure arrives as a rejected promise, so it is caught and reworded as a refusal with
  // its reason.
  const baixarPdf = useDepoisDeLer(leitura, async () => {
    await pdfDoComprovante(pedido).catch(erro => recusarSe(`Não consegui montar o comprovante: ${motivoDoErro(erro)}.`))
    return null
  })

  // Rows that do not apply carry a falsy value. When someone else entered the document, the
  // creator appears under "Feito por" and `lancadoPor` under "Lançado por"; otherwise the creator
  // takes "Lançado por". The reason depends on there being a destination, and the value needs both
  // permission and a total above zero, so a total of 0 gives false.
  const campos: [string, ReactNode][] = [
    ['Quando', dataHoraDoAlmox(documento.quando)],
    ['Almoxarifado', documento.localNome],
    ['Motivo', destino && rotuloDoMotivo(tipo, documento.motivo)],
    [documento.lancadoPor ? 'Feito por' : 'Lançado por', documento.criadoPor?.nome],
    ['Enviado por', documento.enviadoPor?.nome],
    ['Lançado por', documento.lancadoPor?.nome],
    ['Assinado por', assinatura && [assinatura.nome, assinatura.documento].filter(Boolean).join(' · ')],
    ['Orientação de uso', documento.orientacaoPor],
    ['Comprovação', comprovacao],
    ['Valor', veValores && valorDoDocumento(documento) > 0 && dinheiroDoAlmox(valorDoDocumento(documento))],
    ['Observação', documento.observacao],
  ]

  return (
    <Gaveta
      aberto
      titulo={documento.numero}
      subtitulo={tituloDoDocumento(documento)}
      aoFechar={aoFechar}
      rodape={
        <>
          {podeEstornar && (
            <Botao variante="fantasma" className="mr-auto" onClick={() => setEstornando(true)}>
              Estornar
            </Botao>
          )}
          <Botao variante="secundario" icone={<FileDown aria-hidden size={16} />} onClick={() => gravar(baixarPdf)}>
            PDF
          </Botao>
          <Botao icone={<Printer aria-hidden size={16} />} onClick={() => gravar(imprimir)}>
            Imprimir o comprovante
          </Botao>
        </>
      }
    >
      <div className="flex flex-col gap-4">
        {recem && (
          <Aviso gravidade="certo" papel="status">
            Gravado com o número {documento.numero}.
          </Aviso>
        )}
        {(estornadoPor || estornaDocumentoId) && (
          <Aviso
            acoes={
              <Botao variante="escritorio" onClick={() => aoAbrir((estornadoPor || estornaDocumentoId)!)}>
                {estornadoPor ? 'Ver o estorno' : 'Ver o original'}
              </Botao>
            }
          >
            {estornadoPor ? 'Este documento foi estornado: não conta no estoque.' : 'Este documento desfaz outro.'}
          </Aviso>
        )}
        <ParaConferir pontos={documento.paraConferir ?? []} />
        <div>
          <Selo tom={tomDoTipo(tipo)}>{rotuloDoTipo(tipo)}</Selo>
          <p className="mt-1 font-semibold break-words text-slate-900">{nome}</p>
          <p className="text-sm text-slate-600">{apoio}</p>
        </div>
        <ul aria-label="Itens do documento" className="divide-y divide-slate-100 border-y border-slate-200">
          {documento.linhas.map((linha, lugar) => (
            <Linha key={lugar} documento={documento} linha={linha} cadastro={cadastro} veValores={veValores} />
          ))}
        </ul>
        <CamposEmPares campos={campos} />
        {fotoComprovacao?.caminho && (
          <FotoDoMomento caminho={fotoComprovacao.caminho} alt={`Foto de ${nome} no momento`} />
        )}
      </div>
      {estornando && <JanelaDoEstorno documento={documento} aoFechar={() => setEstornando(false)} />}
    </Gaveta>
  )
}
