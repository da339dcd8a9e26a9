/*
 * Shows the download cards a person may see, grouped under headings, each with a link, a copy
 * button and a QR code. CentralDeDownloads reads the apps manifest once and passes the result to
 * the header badge and to each card. A card then asks useOferta where its link leads, which
 * version and size to show, and whether a message must replace the buttons. The office connector
 * has a separate manifest, consulted by the card itself.
 */
import { Download, Globe, Link2, LoaderCircle, Monitor, QrCode, RefreshCw, Smartphone, Tablet } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { ARQUIVO_DO_CONECTOR, linkDoConector, useManifestoDoConector } from '@/comunicacao/conector/useVersaoDoConector'
import { agruparPor } from '@/data/empresa/agruparPor'
import { CodigoQr } from '@/data/qr/CodigoQr'
import { enderecoNoSite } from '@/data/texto/site'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao, BotaoDeLink, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { linkDoApk, nomeDoApkNoManifesto } from '@/shell/linkDoApk'
import { BotaoCopiarLink } from '../BotaoCopiarLink'
import { CARTOES_DE_DOWNLOAD, type CartaoDeDownload, linhaDoTamanho } from './cartoes'
import { useManifestoDosApps } from './useManifestoDosApps'

/** Sem versão nem erro, o manifesto não existe: nada se publicou neste servidor, e o endereço não levaria a nada. */
const naoPublicado = ({ versao, erro, carregando }: { versao: unknown; erro: unknown; carregando: boolean }): boolean =>
  !versao && !erro && !carregando

/**
 * The keys are the values the icone field of a card admits, so a new icon name there needs an
 * entry here.
 */
const ICONES = { tablet: Tablet, celular: Smartphone, computador: Monitor, parear: Link2 }

/**
 * The manifest comes from the parent, so the cards and the header show the same reading and a
 * retry in the header updates them together.
 */
interface PropsDoCartao {
  cartao: CartaoDeDownload
  manifesto: ReturnType<typeof useManifestoDosApps>
}

/** De onde vem o que o cartão oferece e, se é um programa, o que o manifesto dele diz. */
function useOferta({ cartao: { apk, baixar, url = '/' }, manifesto: dosApps }: PropsDoCartao) {
  // The caller's manifest serves only the apk cards; the connector's is read below.
  const { versao: manifesto, erro } = dosApps
  // Hooks must run in the same order on each render, so this call stays ahead of the early
  // returns, and the flag tells it whether the card is the connector's. Comparing with true turns
  // an absent field into false.
  const doConector = useManifestoDoConector(baixar === true)
  const { versao: conector, erro: erroDoConector } = doConector
  // The kinds are tested in order: apk first, then connector, then plain address. A card with both
  // apk and baixar would be treated as an apk.
  if (apk) {
    // Looks for the size under the name the manifest gives the file, then under the card's own
    // name. If neither is there, the empty object leaves bytes undefined and the size is dropped
    // from the line.
    const { bytes } = manifesto?.apks?.[nomeDoApkNoManifesto(apk, manifesto)] ?? manifesto?.apks?.[apk] ?? {}
    const tamanho = linhaDoTamanho(bytes, manifesto?.geradoEm)
    // semPrograma is either a phrase or false; a phrase takes the place of the link, copy and QR
    // buttons. A failed reading is not the same as unpublished: it keeps the buttons and marks the
    // version as unread.
    return {
      endereco: linkDoApk(apk, manifesto),
      programa: { versao: manifesto?.versionName, tamanho, naoSeLeu: !!erro },
      semPrograma: naoPublicado(dosApps) && 'Ainda não publicado neste servidor: por ora, usa-se pelo navegador.',
    }
  }
  // Without programa, the card shows no version or size and gets the globe icon instead of the
  // download one.
  if (!baixar) return { endereco: enderecoNoSite(url) }
  const tamanho = linhaDoTamanho(conector?.arquivos?.[ARQUIVO_DO_CONECTOR]?.bytes, conector?.geradoEm)
  return {
    endereco: linkDoConector(ARQUIVO_DO_CONECTOR),
    programa: { versao: conector?.versao, tamanho, naoSeLeu: !!erroDoConector },
    semPrograma: naoPublicado(doConector) && 'Ainda não publicado neste servidor.',
  }
}

/**
 * The download button uses the full address, while the copy button and the QR code get the part
 * before the question mark. The QR code starts closed and its state belongs to this card alone.
 */
function CartaoDoLink(props: PropsDoCartao) {
  const { titulo, descricao, icone, rotuloBotao = 'Baixar' } = props.cartao
  const { endereco, programa, semPrograma } = useOferta(props)
  const [comQr, setComQr] = useState(false)
  // O que se fixa no mural não leva o instante em que foi copiado.
  const [compartilhado = endereco] = endereco.split('?')
  const Icone = ICONES[icone]
  const IconeDoBotao = programa ? Download : Globe
  return (
    <Cartao className="flex flex-col gap-3">
      <div className="flex flex-1 gap-3">
        <span className="grid size-10 shrink-0 place-items-center rounded-lg bg-marca-50 text-marca-700">
          <Icone aria-hidden size={20} />
        </span>
        <div className="min-w-0">
          <div className="flex flex-wrap items-center gap-x-2">
            <h4 className="font-semibold text-slate-900">{titulo}</h4>
            {(programa?.versao || programa?.naoSeLeu) && (
              <Selo semPonto tom={programa.versao ? 'ok' : 'neutro'}>
                {programa.versao ? `v${programa.versao}` : 'v —'}
              </Selo>
            )}
          </div>
          <p className="mt-0.5 text-sm text-slate-600">{descricao}</p>
          {programa?.tamanho && <p className="mt-1 text-xs text-slate-600">{programa.tamanho}</p>}
        </div>
      </div>
      {semPrograma ? (
        <p className="text-sm text-slate-600">{semPrograma}</p>
      ) : (
        <div className="flex items-center gap-1">
          <BotaoDeLink
            href={endereco}
            target="_blank"
            rel="noreferrer"
            icone={<IconeDoBotao aria-hidden size={16} />}
            className="mr-auto"
          >
            {rotuloBotao}
          </BotaoDeLink>
          <BotaoCopiarLink link={compartilhado} deQue={titulo} />
          <BotaoIcone
            title="QR para abrir no celular"
            aria-label={`QR de ${titulo}`}
            aria-expanded={comQr}
            onClick={() => setComQr(!comQr)}
          >
            <QrCode aria-hidden size={18} />
          </BotaoIcone>
        </div>
      )}
      {comQr && (
        <figure className="flex flex-col items-center gap-1 text-xs text-slate-600">
          <CodigoQr texto={compartilhado} rotulo={`QR — ${titulo}`} />
          <figcaption>Aponte a câmera do celular</figcaption>
        </figure>
      )}
    </Cartao>
  )
}

/**
 * The order of the tests matters: loading first, then a known version, which wins even if there is
 * also an error. With neither version nor error nothing is drawn, since the cards already say that
 * nothing was published. Only an error without a version offers the retry.
 */
function VersaoNoAr({ versao, carregando, erro, recarregar }: ReturnType<typeof useManifestoDosApps>) {
  if (carregando) return <LoaderCircle aria-label="Lendo a versão" size={18} className="animate-spin text-slate-500" />
  if (versao) return <Selo tom="ok" semPonto>{`✓ aplicativos no ar: v${versao.versionName}`}</Selo>
  if (!erro) return null
  return (
    <Botao variante="fantasma" icone={<RefreshCw aria-hidden size={16} />} onClick={recarregar}>
      versão indisponível — tentar de novo
    </Botao>
  )
}

interface PropsDaCentral {
  titulo: string
  subtitulo: string
  /** Só estes grupos de cartões; sem eles, todos. */
  grupos?: readonly string[]
  /**
   * Drawn between the title and the notice about the links.
   */
  children?: ReactNode
}

export function CentralDeDownloads({ titulo, subtitulo, grupos, children }: PropsDaCentral) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const manifesto = useManifestoDosApps()
  // A card must pass both tests. An empty grupos list hides everything, unlike an absent one. A
  // card without libera is open to all, and while there is no role the permission test is skipped
  // and the cards appear.
  const cartoes = CARTOES_DE_DOWNLOAD.filter(
    ({ libera, grupo }) =>
      (!grupos || grupos.includes(grupo)) && (!libera || !role || podeAbrir(role, libera, permissoes, isSuperAdmin)),
  )
  // Cards are grouped after filtering, so a group with no visible card leaves no empty heading.
  // The title is the key of each card, so it must not repeat within a group.
  return (
    <Pagina>
      <TituloDaPagina titulo={titulo} subtitulo={subtitulo} acoes={<VersaoNoAr {...manifesto} />} />
      {children}
      <p className="max-w-3xl text-sm text-slate-600">
        Estes links <strong>nunca envelhecem</strong>: apontam sempre para a versão mais recente publicada. Pode fixar
        no mural, mandar no WhatsApp ou imprimir o QR — quem baixar amanhã leva a de amanhã.
      </p>
      {[...agruparPor(cartoes, ({ grupo }) => grupo)].map(([grupo, doGrupo]) => (
        <section key={grupo}>
          <h3 className="mb-2 text-sm font-semibold text-slate-700">{grupo}</h3>
          <div className="grid gap-3 lg:grid-cols-2">
            {doGrupo.map(cartao => (
              <CartaoDoLink key={cartao.titulo} cartao={cartao} manifesto={manifesto} />
            ))}
          </div>
        </section>
      ))}
    </Pagina>
  )
}
