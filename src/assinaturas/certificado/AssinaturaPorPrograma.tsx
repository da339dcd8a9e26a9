/*
 * Takes a person through signing outside this page: download the document, sign it elsewhere and
 * send the signed file back. Download and upload share one busy state, which turns both buttons
 * off while either runs, and one message, cleared before a request starts. The server judges the
 * uploaded file; an accepted one goes to aoConcluir with its signer, while failures go through
 * falhar, which also tells the parent. An expired confirmation or an oversized file shows its
 * message without calling aoFalhar.
 */
import { type ChangeEvent, useRef, useState } from 'react'
import { baixar } from '@/data/pdf/entrega'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { enderecoDoArquivo, enderecoDoEnvioAssinado, pedirArquivo } from '../assinar/arquivosDoLink'
import { BotaoPrincipal, BotaoSecundario } from '../assinar/pecas/botoes'
import type { RespostaDoArquivoAssinado } from '../contratos'
import { TAMANHO_MAXIMO_DO_ARQUIVO_ASSINADO } from '../envelope/constantes'
import { ASSINADOR_DO_GOVERNO, CONTA_DO_GOVERNO } from '../envelope/governo'
import type { PropsDaDigital } from './PassoDigital'

const VENCEU = 'Por segurança, a confirmação venceu. Abra o link de novo e confirme com um código.'
const PASSOS_DO_GOVERNO = [
  'Baixe o documento para este aparelho.',
  `Abra o assinador do governo, entre com a sua conta ${CONTA_DO_GOVERNO} e escolha o documento que baixou.`,
  'Ponha o carimbo da assinatura na última página, assine e baixe de lá o documento assinado.',
  'Volte a esta página e envie o documento assinado.',
]
/**
 * Anything can be thrown, so null or an error with an empty message still gives readable text.
 */
const motivoDe = (erro: unknown): string => (erro as Error | null)?.message || 'erro desconhecido'

interface Props extends PropsDaDigital {
  tipo: 'programa' | 'cidadao'
}

/** Baixar, assinar fora daqui e enviar de volta. */
export function AssinaturaPorPrograma({ tipo, link, vista: { sessao }, cor, aoFalhar, aoConcluir }: Props) {
  const seletor = useRef<HTMLInputElement>(null)
  // Changes just the button label; sending does not require a download in this visit.
  const [baixou, setBaixou] = useState(false)
  const [fazendo, setFazendo] = useState<'baixar' | 'enviar' | null>(null)
  const [mensagem, setMensagem] = useState('')

  function falhar(frase: string) {
    setMensagem(frase)
    aoFalhar()
  }

  async function baixarDocumento() {
    setFazendo('baixar')
    setMensagem('')
    try {
      const resposta = await pedirArquivo(enderecoDoArquivo({ ...link, digital: true }), sessao)
      // The early return still passes through finally, which frees the buttons.
      if (resposta.status === 401 || resposta.status === 403) return setMensagem(VENCEU)
      // Thrown so that the catch below words it like a network failure, with the status as the
      // reason.
      if (!resposta.ok) throw new Error(`o servidor respondeu ${resposta.status}`)
      baixar(await resposta.blob(), 'documento-para-assinar.pdf')
      setBaixou(true)
    } catch (erro) {
      falhar(`Não consegui baixar o documento agora (${motivoDe(erro)}). Tente de novo.`)
    } finally {
      setFazendo(null)
    }
  }

  async function enviar({ target }: ChangeEvent<HTMLInputElement>) {
    const [arquivo] = target.files ?? []
    // Clearing the input lets the same file be picked again, since change would not fire for an
    // equal value. It must come after the file is taken, because clearing empties target.files.
    target.value = ''
    if (!arquivo) return
    // Checked before sending, so an oversized file costs no upload; one of exactly the limit
    // passes.
    if (arquivo.size > TAMANHO_MAXIMO_DO_ARQUIVO_ASSINADO) return setMensagem('O arquivo passa de 12 MB.')
    setFazendo('enviar')
    setMensagem('')
    try {
      const resposta = await pedirArquivo(enderecoDoEnvioAssinado(link), sessao, {
        method: 'POST',
        headers: { 'content-type': 'application/pdf' },
        body: arquivo,
      })
      if (resposta.status === 401 || resposta.status === 403) return setMensagem(VENCEU)
      // A body that is not JSON, or is null, becomes an empty object, so it falls into the failure
      // branch below instead of throwing.
      const lida = ((await resposta.json().catch(() => null)) ?? {}) as Partial<RespostaDoArquivoAssinado>
      // Both checks count: a successful status with ok false is still a refusal, and the server's
      // own reason is preferred when there is one.
      if (!resposta.ok || !lida.ok)
        return falhar(
          ('erro' in lida && lida.erro) || `Não consegui conferir o arquivo (o servidor respondeu ${resposta.status}).`,
        )
      // Used when the answer does not say how the file was signed.
      const deSempre = tipo === 'cidadao' ? 'cidadao' : 'certificado-programa'
      aoConcluir({ titular: lida.titular ?? '', ac: lida.ac, como: lida.como ?? deSempre })
    } catch (erro) {
      falhar(`Não consegui enviar agora (${motivoDe(erro)}). Confira a internet e tente de novo.`)
    } finally {
      setFazendo(null)
    }
  }

  return (
    <>
      {tipo === 'programa' ? (
        <>
          <p>
            Baixe o documento, abra no programa do seu certificado (por exemplo, o Adobe Reader), assine sem mudar nada
            e envie aqui o arquivo assinado.
          </p>
          <p className="text-slate-700">Se o programa pedir um lugar para o carimbo, escolha a última página.</p>
        </>
      ) : (
        <ol className="flex list-decimal flex-col gap-1 pl-6">
          {PASSOS_DO_GOVERNO.map(passo => (
            <li key={passo}>{passo}</li>
          ))}
        </ol>
      )}
      <BotaoSecundario ocupado={fazendo === 'baixar'} desligado={!!fazendo} onClick={baixarDocumento}>
        {fazendo === 'baixar' ? 'Baixando…' : baixou ? 'Baixar o documento de novo' : 'Baixar o documento'}
      </BotaoSecundario>
      {tipo === 'cidadao' && (
        <p className="text-slate-700">
          <a href={ASSINADOR_DO_GOVERNO} target="_blank" rel="noreferrer" className="font-semibold underline">
            Abrir o assinador do governo
          </a>
          . A conta precisa ser prata ou ouro: com a bronze não se assina.
        </p>
      )}
      <input
        ref={seletor}
        id={`arquivo-assinado-${tipo}`}
        type="file"
        accept="application/pdf,.pdf"
        aria-label="Documento assinado"
        className="hidden"
        onChange={enviar}
      />
      {mensagem && (
        <Aviso gravidade="impede" papel="alert" className="text-base!">
          {mensagem}
        </Aviso>
      )}
      <BotaoPrincipal
        cor={cor}
        ocupado={fazendo === 'enviar'}
        desligado={!!fazendo}
        onClick={() => seletor.current?.click()}
      >
        Enviar o documento assinado
      </BotaoPrincipal>
    </>
  )
}
