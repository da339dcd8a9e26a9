/*
 * Lists the published papers of the kinds it is given, opens one, and collects the employee's
 * answer to it. The list is built from light answer records; opening an item reads the full
 * document by the same id, registers the first opening, and passes the document to the viewer and
 * to the answer form. The form offers a choice of answers for time sheets and a plain receipt for
 * the other kinds.
 */
import { onde } from '@nuvem/cliente/banco'
import { useEffect, useState } from 'react'
import {
  type CienciaDoDocumento,
  COLECAO_DOCUMENTOS_PUBLICADOS,
  devolverLogoDaEmpresa,
  type TipoDePublicacao,
} from '@/comunicacao/publicados/publicado'
import { MAXIMO_DA_RESSALVA, RESPOSTAS_DO_DOCUMENTO } from '@/comunicacao/publicados/respostas'
import { paraISO } from '@/data/calendario/fuso'
import { dataHoraBr, diaBr } from '@/data/calendario/textos'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { COLECAO_PORTAL_MARCAS, type MarcaDoPortal } from '@/folha/contracheques/contracheque'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { comEstiloDeTelaEstreita } from '../documentos/papelNaTela'
import { falhaDaResposta } from '../documentos/useRespostaAoPapel'
import { VisorDoPapel } from '../documentos/VisorDoPapel'
import { type DocumentoDoPortal, fonteDoPortal } from '../moldura/fonteDoPortal'
import { doMaisNovo, type ItemPublicado, itemDoDocumento } from '../moldura/itemPublicado'
import { type QuemSou, useAdesao } from './adesao'
import { usePapelConferido } from './papelMudou'
import { SeletorDePapeis } from './SeletorDePapeis'

type Resposta = NonNullable<CienciaDoDocumento['resposta']>
/**
 * `Object.keys` is typed as plain strings, hence the cast. The options follow the key order of
 * `RESPOSTAS_DO_DOCUMENTO`, so an answer added there appears here too.
 */
const OPCOES = (Object.keys(RESPOSTAS_DO_DOCUMENTO) as Resposta[]).map(valor => ({
  id: valor,
  nome: RESPOSTAS_DO_DOCUMENTO[valor],
}))

function apoioDoPapel({ situacao, resposta, publicadoEm }: ItemPublicado): string {
  // An answered paper with no stored answer reads "Recebido". One not yet answered shows its
  // publication date, followed by "novo" when that is its state; `filter(Boolean)` drops the
  // `false` otherwise.
  if (situacao === 'respondido') return resposta ? RESPOSTAS_DO_DOCUMENTO[resposta] : 'Recebido'
  return [diaBr(publicadoEm), situacao === 'novo' && 'novo'].filter(Boolean).join(' · ')
}

function RespostaAoPapel({ papel, ...quem }: QuemSou & { papel: DocumentoDoPortal }) {
  const { aderiu, faltaAderir } = useAdesao(quem.uid)
  const { gravar, gravando } = useGravacao({ frase: falhaDaResposta })
  // The starting value matters for papers that are not time sheets: they show no choice, so it
  // stays `concordo`, which hides the objection box and asks for no text.
  const [resposta, setResposta] = useState<Resposta>('concordo')
  const [ressalva, setRessalva] = useState('')
  // Any answer other than `concordo` needs an objection, and text made of spaces alone counts as
  // missing. With `concordo` the rule gives `false`, meaning no error.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    ressalva: resposta !== 'concordo' && !ressalva.trim() && 'Escreva o que não está certo.',
  }))
  const mudou = usePapelConferido(papel)
  const { ciencia, tipo } = papel
  // A stored answer comes before the change check, so a paper already answered keeps showing what
  // was said and when. Past this point `mudou` replaces the whole form.
  if (ciencia)
    return (
      <div className="text-sm text-slate-700">
        <p>
          <strong>{ciencia.resposta ? RESPOSTAS_DO_DOCUMENTO[ciencia.resposta] : 'Recebido'}</strong>, em{' '}
          {dataHoraBr(paraISO(ciencia.em))}
        </p>
        {ciencia.ressalva && <p className="whitespace-pre-line">{ciencia.ressalva}</p>}
      </div>
    )
  if (mudou) return mudou
  const ehEspelho = tipo === 'espelho'
  const responder = () =>
    gravar(async () => {
      await fonteDoPortal(quem).responder(papel, resposta, ressalva)
      return 'Resposta registrada.'
    }, 'enviar a sua resposta')
  // `cobrarErros` runs on the press, and a truthy result stops the sending. The button is also
  // disabled during a write and until the account has accepted electronic receipt.
  return (
    <div className="flex flex-col items-start gap-3">
      {ehEspelho && <Segmentos rotulo="A sua resposta" valor={resposta} opcoes={OPCOES} aoMudar={setResposta} />}
      {resposta !== 'concordo' && (
        <CampoForm
          label="O que não está certo?"
          required
          error={erros.ressalva}
          hint="Diga o dia e o horário, se souber."
          className="w-full max-w-prose"
        >
          <CaixaDeTexto rows={3} maxLength={MAXIMO_DA_RESSALVA} value={ressalva} aoMudar={setRessalva} />
        </CampoForm>
      )}
      <Botao disabled={gravando || !aderiu} onClick={() => !cobrarErros() && void responder()}>
        {ehEspelho ? 'Enviar a resposta' : 'Recebi este documento'}
      </Botao>
      {faltaAderir && (
        <p className="text-sm text-slate-600">
          Para responder, concorde primeiro com o recebimento eletrônico (acima).
        </p>
      )}
    </div>
  )
}

function UmPapel({ item, uid, funcionarioId }: QuemSou & { item: ItemPublicado }) {
  const { data: papel, carregando, erro, semCopia } = useDoc<DocumentoDoPortal>(COLECAO_DOCUMENTOS_PUBLICADOS, item.id)
  // The company is known once the paper has arrived, but the hook must be called on each render,
  // so it gets an empty id until then.
  const { data: marca } = useDoc<MarcaDoPortal>(COLECAO_PORTAL_MARCAS, papel?.empresaId ?? '')
  // Falsy while the paper is still loading, so the effect does not register an opening for
  // something not yet shown.
  const novo = papel && !papel.abertoEm
  useEffect(() => {
    if (novo)
      fonteDoPortal({ uid, funcionarioId })
        .registrarAbertura(COLECAO_DOCUMENTOS_PUBLICADOS, item.id)
        .catch(falha => console.error('papel publicado: abertura não registrada', falha))
  }, [novo, item.id, uid, funcionarioId])
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'abrir o documento')} />
  // With no error and no paper there are two cases: still loading, or finished without it.
  // `semCopia` helps word the reason in the second.
  if (!papel)
    return carregando ? <Esqueleto linhas={6} /> : <Vazio titulo={porQueNaoAparece({ semCopia }, 'este documento')} />
  // The logo is put back into the HTML first, then the narrow-screen style is applied to the
  // result. The paper does not wait for the brand: it is drawn without a logo address and again
  // when that arrives.
  return (
    <>
      <VisorDoPapel
        titulo={item.titulo}
        html={comEstiloDeTelaEstreita(devolverLogoDaEmpresa(papel.html, marca?.logoDataUrl))}
      />
      <RespostaAoPapel papel={papel} uid={uid} funcionarioId={funcionarioId} />
    </>
  )
}

interface Props extends QuemSou {
  tipos: readonly TipoDePublicacao[]
  rotulo: string
  vazio: string
}

/** A lista não traz os papéis, que pesam: cada um se lê ao abrir. */
export function PapeisPublicados({ tipos, rotulo, vazio, ...quem }: Props) {
  const { data, carregando, erro } = useCollection(
    'respostas_dos_publicados',
    onde('funcionarioId', '==', quem.funcionarioId),
  )
  const [escolhido, escolher] = useState('')
  // The query selects by employee alone, so the kinds are narrowed here, before the records are
  // converted and ordered.
  const papeis = doMaisNovo(data.filter(({ tipo }) => tipos.includes(tipo)).map(itemDoDocumento))
  // With no matching choice, the first item after ordering is open.
  const aberto = papeis.find(({ id }) => id === escolhido) ?? papeis[0]
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os seus documentos')} />
  if (!aberto) return carregando ? <Esqueleto linhas={4} /> : <Vazio titulo={vazio} />
  // The prefix is cut for the buttons alone: "Espelho de ponto de março de 2025" becomes "Março de
  // 2025", while the viewer keeps the full title. Titles without that phrase just get their
  // capital. The key gives each paper a fresh form, so an objection typed for one does not appear
  // on another.
  return (
    <>
      <SeletorDePapeis
        rotulo={rotulo}
        papeis={papeis.map(item => ({
          id: item.id,
          titulo: comInicialMaiuscula(item.titulo.replace('Espelho de ponto de ', '')),
          apoio: apoioDoPapel(item),
        }))}
        escolhido={aberto.id}
        escolher={escolher}
      />
      <UmPapel key={aberto.id} item={aberto} {...quem} />
    </>
  )
}
