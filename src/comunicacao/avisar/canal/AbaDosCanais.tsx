/*
 * Draws the channels tab: the company's WhatsApp numbers, the expiring-document setting and the
 * latest notices sent to people. The first two sections come from configuration documents handed
 * down by the parent, joined with the state of the office connection read here. Those must arrive
 * before anything is drawn, while the notices load, or fail, inside their own section. Whoever
 * lacks permission sees the same content, with an explanation on top, and the permission is passed
 * down to the parts that can be edited.
 */
import { limitar, ordenarPor } from '@nuvem/cliente/banco'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import { type ConexaoGuardada, DOCUMENTO_DA_CONEXAO } from '../../conversas/conexao'
import { type CanaisGuardados, DOCUMENTO_DOS_CANAIS, lerDocVencendo, numerosDaCasa } from '../canais'
import type { CentralDeComunicacao } from '../central/useConfigDaComunicacao'
import { DocumentoVencendo } from './DocumentoVencendo'
import { LinhaDoAvisoAPessoa } from './LinhaDoAvisoAPessoa'
import { LinhaDoNumero } from './LinhaDoNumero'

/**
 * Used by both the query and the heading, so the number announced matches the number requested.
 */
const ULTIMOS = 100

/** Por que números saem as mensagens do sistema, e o que se avisa a cada pessoa. */
export function AbaDosCanais({ central: { docs, carregando } }: { central: CentralDeComunicacao }) {
  const podeMudar = administraAEmpresaToda(useAuth().ator)
  const escritorio = useDoc('wa_qr_estado', 'atual')
  // The ordering comes with the limit, so it is the oldest notices that are left out.
  const avisos = useCollection('avisos_a_pessoas', ordenarPor('criadoEm', 'desc'), limitar(ULTIMOS))
  // Keeps the error and the loading of this list apart, so a failure here does not hide the
  // numbers above.
  const dosAvisos = estadoDasLeituras(avisos)
  // Has to come after all the hooks, which React requires in the same order on every render.
  // Without this wait, documents not yet loaded would look like absent ones: the defaults would
  // show as if saved, and the company as if it had no number.
  if (carregando || escritorio.carregando) return <Esqueleto linhas={4} altura="h-14" />
  // May be undefined when the document was never saved; both functions that receive it below
  // accept that and use the defaults.
  const canais = docs[DOCUMENTO_DOS_CANAIS] as CanaisGuardados | undefined
  const oficial = (docs[DOCUMENTO_DA_CONEXAO] as ConexaoGuardada | undefined) ?? null
  const numeros = numerosDaCasa(canais, { oficial, qr: escritorio.data })
  // A new object on each render, so its content, as JSON, serves as the `key` of the form below.
  // When the saved setting really changes, the form is mounted again with the new values; when it
  // is equal, what the user is typing survives.
  const docVencendo = lerDocVencendo(canais)

  return (
    <>
      {!podeMudar && (
        <Aviso gravidade="info">
          Por aqui saem os avisos de todas as empresas: só muda os canais quem administra a empresa toda.
        </Aviso>
      )}
      <SecaoDaPagina>
        <CabecalhoDoCartao apoio="O que cada número pode levar. Um aviso que nenhum leva segue por e-mail, se puder.">
          Números de WhatsApp
        </CabecalhoDoCartao>
        {numeros.length ? (
          <ul className="-my-3 divide-y divide-slate-200">
            {numeros.map(numero => (
              <LinhaDoNumero key={numero.id} numero={numero} podeMudar={podeMudar} />
            ))}
          </ul>
        ) : (
          <Vazio
            titulo="Nenhum número conectado."
            dica="Sem um número, os avisos saem só por e-mail e pelo aplicativo."
            acao={<LinkDeRota to="/app/conexao-whatsapp">Conectar o número oficial</LinkDeRota>}
          />
        )}
      </SecaoDaPagina>
      <DocumentoVencendo key={JSON.stringify(docVencendo)} guardado={docVencendo} podeMudar={podeMudar} />
      <SecaoDaPagina>
        <CabecalhoDoCartao apoio={`Os últimos ${ULTIMOS}. Toque num deles para ver por onde se procurou a pessoa.`}>
          Avisos a pessoas
        </CabecalhoDoCartao>
        {dosAvisos.erro ? (
          <Aviso gravidade="impede">{dosAvisos.erro}</Aviso>
        ) : dosAvisos.carregando ? (
          <Esqueleto />
        ) : avisos.data.length ? (
          <ul className="-my-2 divide-y divide-slate-200">
            {avisos.data.map(aviso => (
              <LinhaDoAvisoAPessoa key={aviso.id} aviso={aviso} />
            ))}
          </ul>
        ) : (
          <Vazio titulo="Ninguém foi avisado ainda." dica="Os avisos de documento vencendo aparecem aqui." />
        )}
      </SecaoDaPagina>
    </>
  )
}
