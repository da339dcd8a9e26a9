/*
 * Shows what came out of a send: the verification code, a warning if automatic deliveries failed,
 * and one row per link with buttons to copy it or open WhatsApp. Links and people arrive
 * separately and are joined by signatarioId against the person's id. Two small states follow the
 * last copy attempt: whose link was copied, or which link the browser refused to copy.
 */
import { useState } from 'react'
import { copiarTexto } from '@/data/aparelho/copiar'
import { quantidadeComNome } from '@/data/calendario/textos'
import { primeiroNome } from '@/data/texto/basico'
import { linkDoWhatsApp } from '@/data/texto/linkDoWhatsApp'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { assinaPelaEmpresa, codigoParaLer, entregaOSistema, linkDoEnvelope } from '../envelope/situacao'
import type { LinkDoSignatario, PessoaDoEnvio, ResultadoDoEnvio } from '../tipos'

const fraseDasFalhas = (n: number): string =>
  `Para ${quantidadeComNome(n, 'pessoa', 'pessoas')} o envio automático falhou — o documento está criado; copie o link e mande por outro caminho.`

/**
 * The test for system delivery comes first; after it, any value other than 'email' is reported as
 * WhatsApp. A new delivery channel would need its own case here.
 */
const comoFoi = ({ enviadoPor }: LinkDoSignatario): string => {
  if (!entregaOSistema(enviadoPor)) return 'Você manda o link'
  return enviadoPor === 'email' ? 'Enviado por e-mail' : 'Enviado por WhatsApp'
}

interface Props {
  resultado: ResultadoDoEnvio
  titulo: string
  /** O nome com que a empresa se apresenta na mensagem. */
  empresa: string
  /**
   * Just the fields used here: id to match a link, celular for WhatsApp, origem to spot the
   * sender, and the rest for assinaPelaEmpresa.
   */
  pessoas: readonly Pick<PessoaDoEnvio, 'id' | 'celular' | 'usuarioId' | 'origem'>[]
}

export function PainelDoResultado({ resultado, titulo, empresa, pessoas }: Props) {
  const { envelopeId, codigoVerificacao, links } = resultado
  // Holds one signatarioId, so a single row at a time reads "Copiado" and copying another moves
  // the mark.
  const [copiado, setCopiado] = useState('')
  // Holds the link itself rather than an id, because it becomes the value of the field for copying
  // by hand.
  const [recusado, setRecusado] = useState('')
  // The sender's own row tells them to sign instead of saying how the link was delivered, unless
  // that delivery failed: the error text is tested first.
  const ehQuemEnvia = ({ signatarioId }: LinkDoSignatario) =>
    pessoas.some(({ id, origem }) => id === signatarioId && origem === 'eu')
  // Counts links with an error text: three links of which one carries erroNoEnvio give 1, and the
  // warning appears. Each such row also shows its own error.
  const falhas = links.filter(({ erroNoEnvio }) => erroNoEnvio).length

  // Both states are written on every attempt, so a success removes the manual field left by an
  // earlier refusal, and a refusal removes an earlier "Copiado".
  async function copiar({ signatarioId, link }: LinkDoSignatario) {
    const foi = await copiarTexto(link)
    setCopiado(foi ? signatarioId : '')
    setRecusado(foi ? '' : link)
  }
  // The text carries that person's own link, so it must be built per row and never shared between
  // rows.
  const mensagem = ({ nome, link }: LinkDoSignatario) =>
    `Olá, ${primeiroNome(nome)}! ${empresa} enviou para você o documento "${titulo}". Abra e responda por este link, que é só seu: ${link}`

  // With no links, the explanation depends on the people: if someone signs for the company, they
  // find the document in their own list; otherwise the server's empty answer is reported. The list
  // hides itself when empty. A link matching no person still gets a WhatsApp button, only with an
  // undefined number.
  return (
    <div className="flex flex-col gap-4 text-sm">
      <Aviso gravidade="certo" papel="status">
        <p className="font-semibold">Documento enviado.</p>
        <p>
          Código de verificação: <b className="font-semibold">{codigoParaLer(codigoVerificacao)}</b> — é ele que vai
          impresso no documento final, com o QR.
        </p>
      </Aviso>
      {falhas > 0 && <Aviso>{fraseDasFalhas(falhas)}</Aviso>}
      {!links.length && (
        <Aviso gravidade="info">
          {pessoas.some(assinaPelaEmpresa)
            ? 'Ninguém recebe link agora: quem assina pela empresa acha o documento em Minhas assinaturas.'
            : 'O servidor não devolveu links (só observadores?).'}
        </Aviso>
      )}
      <ul className="divide-y divide-slate-200 rounded-lg border border-slate-200 empty:hidden">
        {links.map(item => (
          <li key={item.signatarioId} className="flex flex-wrap items-center gap-x-3 gap-y-2 px-3 py-2">
            <div className="min-w-0 flex-1 basis-48">
              <p className="font-medium text-slate-900">{item.nome}</p>
              {item.erroNoEnvio ? (
                <p className="text-xs text-red-700">{`Falhou: ${item.erroNoEnvio}`}</p>
              ) : (
                <p className="text-xs text-slate-600">
                  {ehQuemEnvia(item) ? 'É você: assine por este link ou em Minhas assinaturas' : comoFoi(item)}
                </p>
              )}
            </div>
            <Botao variante="escritorio" aria-label={`Copiar link de ${item.nome}`} onClick={() => void copiar(item)}>
              {copiado === item.signatarioId ? 'Copiado' : 'Copiar link'}
            </Botao>
            <BotaoDeLink
              variante="escritorio"
              aria-label={`WhatsApp de ${item.nome}`}
              href={linkDoWhatsApp(mensagem(item), pessoas.find(({ id }) => id === item.signatarioId)?.celular)}
            >
              WhatsApp
            </BotaoDeLink>
          </li>
        ))}
      </ul>
      {recusado && (
        <CampoForm label="O navegador não deixou copiar sozinho. Selecione e copie:">
          <CampoTexto readOnly value={recusado} onFocus={({ target }) => target.select()} />
        </CampoForm>
      )}
      <div className="flex flex-wrap gap-4">
        <LinkDeRota to="/app/assinaturas">Voltar à lista</LinkDeRota>
        <LinkDeRota to={linkDoEnvelope(envelopeId)}>Acompanhar o documento</LinkDeRota>
      </div>
    </div>
  )
}
