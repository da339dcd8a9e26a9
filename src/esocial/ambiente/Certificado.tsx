/*
 * Shows the state of the company's digital certificate and lets an Admin send or replace it. The
 * state comes from central.situacao, and the form hands the file and password to the server action
 * enviarCertificado. A first certificate goes straight from the form, while a replacement goes
 * through the confirmation window first. After either one is stored, the form is emptied and the
 * situation is asked for again, so that the notice above it follows the new certificate.
 */
import { type FormEvent, useRef, useState } from 'react'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { diaBr } from '@/data/calendario/textos'
import { blobEmBase64 } from '@/data/pdf/entrega'
import { formatarCnpj } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { LinhaDeAviso } from '../central/pecas'
import type { PropsDaAba } from '../central/useCentral'
import type { SituacaoDaEmpresaNoEsocial } from '../confirmacao/useConsultaComRetentativa'

type Resumo = SituacaoDaEmpresaNoEsocial['certificado']

/**
 * In bytes, as File.size counts them: a file of exactly 100,000 passes, one of 100,001 is refused
 * before anything is sent.
 */
const MAIOR_ARQUIVO = 100_000

/**
 * CNPJ and expiry date are each added only when known, so with neither of them the text is just
 * the company name.
 */
const deQuem = (nome: string, { cnpj, validade }: Resumo) =>
  `${nome}${cnpj ? ` (CNPJ ${formatarCnpj(cnpj)})` : ''}${validade ? `, válido até ${diaBr(validade)}` : ''}`

function Envio({ central: { empresa, situacao, confirmar }, atual }: PropsDaAba & { atual: Resumo }) {
  const avisar = useToast()
  const formulario = useRef<HTMLFormElement>(null)
  const [arquivo, setArquivo] = useState<File>()
  const [senha, setSenha] = useState('')
  const [enviando, setEnviando] = useState(false)
  const [erro, setErro] = useState('')

  async function enviar(pfx: File) {
    if (pfx.size > MAIOR_ARQUIVO) throw new Error('Este arquivo é grande demais para ser um certificado A1.')
    // The typeof import brings in only the types of the action, for checking the request; no
    // server code is loaded by this screen.
    await pedirAoEsocial<typeof import('../servidor/governo/enviarCertificado.acao')>({
      acao: 'enviarCertificado',
      empresaId: empresa.id,
      senha,
      pfxBase64: await blobEmBase64(pfx),
    })
    // The file input keeps its own value, which React state cannot clear, so the form is reset for
    // it; the two states are cleared apart. All this comes after the request, so a failed one
    // leaves file and password in place for another try.
    formulario.current?.reset()
    setArquivo(undefined)
    setSenha('')
    avisar('Certificado guardado.', 'success')
    situacao.tentarDeNovo()
  }

  async function trocarCertificado(gesto: FormEvent) {
    gesto.preventDefault()
    // Besides stopping an incomplete form, this narrows arquivo to a File for both calls to enviar
    // below.
    if (!arquivo || !senha) return
    setErro('')
    // Nothing is sent on this path until the person accepts: enviar runs only from aoConfirmar,
    // with the file chosen when the form was submitted.
    if (atual.guardado)
      return confirmar({
        titulo: 'Trocar o certificado guardado',
        rotuloDoBotao: 'Trocar o certificado',
        perigosa: true,
        texto: (
          <>
            <p>
              Já há um certificado guardado para {deQuem(empresa.nome, atual)}. O novo SUBSTITUI esse — no eSocial E na
              emissão direta de NFS-e desta empresa.
            </p>
            <p>
              Se o novo for de outra empresa (outra raiz de CNPJ), o governo recusa os dois: o eSocial para e a nota
              fiscal também. Confira o arquivo antes.
            </p>
          </>
        ),
        aoConfirmar: () => enviar(arquivo),
      })
    setEnviando(true)
    // The failure is caught here and turned into the message under the form, so the next line
    // still runs and frees the button.
    await enviar(arquivo).catch(falha => setErro(mensagemDoErroDoEsocial(falha)))
    setEnviando(false)
  }

  return (
    <form ref={formulario} onSubmit={trocarCertificado} className="mt-4 flex flex-wrap items-end gap-3">
      <CampoForm label="Arquivo A1 (.pfx ou .p12)" className="w-80 max-w-full">
        <CampoTexto type="file" accept=".pfx,.p12" onChange={({ target }) => setArquivo(target.files?.[0])} />
      </CampoForm>
      <CampoForm label="Senha do certificado" className="w-56 max-w-full">
        <CampoTexto type="password" autoComplete="new-password" value={senha} aoMudar={setSenha} />
      </CampoForm>
      <Botao type="submit" disabled={!arquivo || !senha || enviando || situacao.carregando}>
        Enviar o certificado
      </Botao>
      {erro && (
        <Aviso gravidade="impede" papel="alert" className="w-full">
          {erro}
        </Aviso>
      )}
    </form>
  )
}

/**
 * The form needs an Admin, central.podeAgir and a loaded situation. For an Admin who may act,
 * nothing takes its place while the situation is loading; the "Só o Admin" line is for the others.
 */
export function Certificado({ central }: PropsDaAba) {
  const { ator } = useAuth()
  const { dados, erro, tentarDeNovo } = central.situacao
  const atual = dados?.certificado
  return (
    <SecaoDaPagina>
      <CartaoTitulo>Certificado digital</CartaoTitulo>
      {erro && <ErroComTentar mensagem={erro} aoTentar={tentarDeNovo} />}
      {atual && (
        <LinhaDeAviso
          marca="certificado"
          gravidade={atual.guardado && !atual.vencido ? 'neutro' : 'atencao'}
          titulo={atual.guardado ? (atual.vencido ? 'Vencido' : 'Guardado no servidor') : 'Nenhum guardado'}
          detalhe={
            atual.guardado
              ? `De ${deQuem(central.empresa.nome, atual)}.`
              : 'O ensaio dispensa o certificado; o teste do governo e a produção, não.'
          }
        />
      )}
      {ator && temPapel(ator, 'Admin') && central.podeAgir ? (
        atual && <Envio central={central} atual={atual} />
      ) : (
        <p className="mt-2 text-xs text-slate-600">Só o Admin envia ou troca o certificado.</p>
      )}
    </SecaoDaPagina>
  )
}
