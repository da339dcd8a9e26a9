/*
 * Shows the state of a company's A1 certificate and lets an admin send a new one or delete the
 * stored one. Sending reads the file as base64 and posts it with the password; deleting asks for
 * confirmation first. Both run through usePedidoFiscal, whose busy flag disables their buttons and
 * whose avisar reports the outcome. The displayed certificate comes from the empresa prop, not
 * from the reply to the upload.
 */
import { type FormEvent, useState } from 'react'
import type { CertificadoFiscal, Empresa } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { blobEmBase64 } from '@/data/pdf/entrega'
import { formatarCnpj } from '@/data/texto/documento'
import { Selo } from '@/data/ui/avisos/Selo'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { apagarCertificadoFiscal, enviarCertificadoFiscal } from '../pedirAoFiscal'
import { usePedidoFiscal } from '../usePedidoFiscal'

/**
 * Compared with File.size, which is in bytes: a file of exactly 100,000 passes and one of 100,001
 * is refused before it is read.
 */
const MAIOR_ARQUIVO = 100_000

/**
 * Shared by the card and the deletion dialog, so both describe the certificate alike; entries
 * whose text comes out empty are dropped.
 */
const detalhesDo = ({ titular, cnpj, validade }: CertificadoFiscal) =>
  [
    { rotulo: 'Titular', valor: titular },
    { rotulo: 'CNPJ do certificado', valor: formatarCnpj(cnpj) },
    { rotulo: 'Válido até', valor: diaBr(validade) },
  ].filter(({ valor }) => valor)

function Envio({ empresaId }: { empresaId: string }) {
  const { ocupado, pedir, avisar } = usePedidoFiscal()
  const [arquivo, setArquivo] = useState<File>()
  // The password lives only in this component's state until it is sent, and is wiped once the
  // certificate is accepted.
  const [senha, setSenha] = useState('')

  // The field holds false when there is no file or its size is acceptable, and the message
  // otherwise.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    arquivo: !!arquivo && arquivo.size > MAIOR_ARQUIVO && 'Este arquivo é grande demais para ser um certificado A1.',
  }))

  function enviar(gesto: FormEvent<HTMLFormElement>) {
    gesto.preventDefault()
    // Kept before the asynchronous work starts, because currentTarget is valid only while the
    // event is being handled and would be null by the time of the reset.
    const formulario = gesto.currentTarget
    if (!arquivo || cobrarErros()) return
    pedir(async () => {
      const pfxBase64 = await blobEmBase64(arquivo)
      const { certificado, webhook } = await enviarCertificadoFiscal({ empresaId, pfxBase64, senha })
      // A failed webhook does not undo the upload: the certificate was accepted, and the text only
      // adds why automatic notice is off. A missing webhook or a successful one adds nothing.
      const semAviso =
        webhook && !webhook.ok
          ? ` O aviso automático não foi cadastrado (${webhook.motivo}) — o sistema consulta a cada 10 minutos.`
          : ''
      avisar(`Certificado aceito: válido até ${diaBr(certificado.validade)}.${semAviso}`, 'success')
      // The file input is uncontrolled, so only a form reset empties it; the two state values need
      // clearing separately. If the request throws, none of this is reached, and the file and
      // password remain for a retry.
      formulario.reset()
      setArquivo(undefined)
      setSenha('')
    })
  }

  return (
    <form onSubmit={enviar} className="mt-3 flex flex-wrap items-end gap-3">
      <CampoForm label="Arquivo A1 (.pfx ou .p12)" error={erros.arquivo} className="w-80 max-w-full">
        <CampoTexto type="file" accept=".pfx,.p12" onChange={({ target }) => setArquivo(target.files?.[0])} />
      </CampoForm>
      <CampoForm label="Senha do certificado" className="w-56 max-w-full">
        <CampoTexto type="password" autoComplete="new-password" value={senha} aoMudar={setSenha} />
      </CampoForm>
      <Botao type="submit" variante="secundario" disabled={!arquivo || !senha || ocupado}>
        {ocupado ? 'Enviando…' : 'Enviar o certificado'}
      </Botao>
    </form>
  )
}

function BotaoDeApagar({ empresa, certificado }: { empresa: Empresa; certificado: CertificadoFiscal }) {
  const { ocupado, pedir, avisar } = usePedidoFiscal()
  async function apagar() {
    // The question is asked before pedir, so nothing is requested unless the person agrees.
    const confirmou = await pedirConfirmacao({
      titulo: 'Apagar o certificado guardado?',
      tom: 'perigo',
      mensagem:
        'O registro de uso do certificado continua. Se o eSocial desta empresa usa o mesmo certificado, ele segue guardado para o eSocial — só a nota fiscal deixa de usá-lo.',
      detalhes: [{ rotulo: 'Empresa', valor: empresa.nome }, ...detalhesDo(certificado)],
      aviso: 'As notas pelo caminho direto param até alguém enviar o certificado de novo.',
      confirmar: 'Apagar o certificado',
      cancelar: 'Manter',
    })
    if (!confirmou) return
    await pedir(async () => {
      // The reply says whether eSocial still holds the certificate, and the message must follow
      // it: in that case the invoice merely stopped using a file that remains stored.
      const { mantidoPeloEsocial } = await apagarCertificadoFiscal(empresa.id)
      avisar(
        mantidoPeloEsocial
          ? 'A nota fiscal deixou de usar o certificado, mas ele continua guardado porque o eSocial desta empresa usa ele.'
          : 'Certificado guardado apagado (o registro de uso continua).',
        'success',
      )
    })
  }
  return (
    <Botao variante="escritorio" disabled={ocupado} onClick={apagar}>
      Apagar o certificado guardado
    </Botao>
  )
}

export function CertificadoDaEmpresa({ empresa, ehAdmin }: { empresa: Empresa; ehAdmin: boolean }) {
  const certificado = empresa.certificadoFiscal
  // Days compare as text, and the last day still counts: a validity of 2026-05-10 is fine on the
  // 10th and expired on the 11th.
  const vencido = !!certificado && certificado.validade < hoje()
  // Expiry is tested before presence, since an expired certificate is also a stored one and would
  // otherwise get the ok badge.
  return (
    <SubsecaoDoFormulario
      titulo="Certificado digital"
      descricao="É um só para a nota fiscal, o eSocial e a EFD-Reinf: o que for enviado aqui toma o lugar do anterior nos três. A senha não é guardada."
      acoes={ehAdmin && certificado && <BotaoDeApagar empresa={empresa} certificado={certificado} />}
    >
      <p className="flex flex-wrap items-center gap-x-4 gap-y-1 text-sm text-slate-700">
        <Selo tom={vencido ? 'grave' : certificado ? 'ok' : 'atencao'}>
          {vencido ? 'Vencido' : certificado ? 'Guardado no servidor' : 'Nenhum certificado para a nota fiscal'}
        </Selo>
        {certificado &&
          detalhesDo(certificado).map(({ rotulo, valor }) => (
            <span key={rotulo}>
              <span className="text-slate-500">{rotulo}</span> {valor}
            </span>
          ))}
      </p>
      {ehAdmin && <Envio empresaId={empresa.id} />}
    </SubsecaoDoFormulario>
  )
}
