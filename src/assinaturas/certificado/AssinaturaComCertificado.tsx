/*
 * Lets a person say where their digital certificate is and shows the matching signing panel. The
 * places on offer depend on vista.eu: the file can be withheld, the cloud needs at least one
 * provider, and the program route is there in all cases. The panel appears once the consent box is
 * ticked and receives the same props, so the signing and its outcome belong to the panel.
 */
import { useState } from 'react'
import { Cartao } from '@/data/ui/pagina/Cartao'
import { CaixaDeMarcar } from '../assinar/pecas/CaixaDeMarcar'
import { AssinaturaPorPrograma } from './AssinaturaPorPrograma'
import { CertificadoA1 } from './CertificadoA1'
import { CertificadoNaNuvem } from './CertificadoNaNuvem'
import type { LugarDoCertificado } from './metodos'
import type { PropsDaDigital } from './PassoDigital'

const juntarNomes = (provedores: readonly { nome: string }[]) => provedores.map(({ nome }) => nome).join(', ')

export function AssinaturaComCertificado(props: PropsDaDigital) {
  const { vista, cor } = props
  const { provedoresDeNuvem, semArquivoA1 } = vista.eu
  // Must start on a place that is in the list: with semArquivoA1 the file option is missing, and
  // starting on it would leave no button pressed and show a panel that is not on offer.
  const [lugar, setLugar] = useState<LugarDoCertificado>(semArquivoA1 ? 'programa' : 'arquivo')
  // Unticking removes the panel, along with what was typed or chosen in it; switching places keeps
  // the consent.
  const [concorda, setConcorda] = useState(false)
  // With semArquivoA1 and no cloud provider, just the A3 option remains.
  const lugares: { id: LugarDoCertificado; nome: string; ajuda: string }[] = [
    ...(semArquivoA1
      ? []
      : [
          {
            id: 'arquivo' as const,
            nome: 'Arquivo do certificado (A1)',
            ajuda: 'O arquivo .pfx ou .p12 que você tem neste aparelho, e a senha dele.',
          },
        ]),
    ...(provedoresDeNuvem.length
      ? [
          {
            id: 'nuvem' as const,
            nome: 'Certificado em nuvem',
            ajuda: `Entre no aplicativo do seu certificado: ${juntarNomes(provedoresDeNuvem)}.`,
          },
        ]
      : []),
    {
      id: 'programa',
      nome: 'Cartão ou token (A3)',
      ajuda: 'Baixe o documento, assine no programa do seu certificado e envie o arquivo assinado.',
    },
  ]
  return (
    <Cartao className="flex flex-col gap-3">
      <h2 className="font-semibold">Onde está o seu certificado?</h2>
      <div className="flex flex-col gap-2">
        {lugares.map(({ id, nome, ajuda }) => (
          <button
            key={id}
            type="button"
            aria-pressed={id === lugar}
            onClick={() => setLugar(id)}
            className="rounded-lg border-2 border-slate-200 p-3 text-left"
            style={id === lugar ? { borderColor: cor } : undefined}
          >
            <span className="block font-semibold">{nome}</span>
            <span className="text-slate-700">{ajuda}</span>
          </button>
        ))}
      </div>
      <CaixaDeMarcar marcada={concorda} aoMudar={setConcorda}>
        Li o documento e quero assiná-lo com o meu certificado digital. O meu nome e o meu CPF, que estão no
        certificado, ficam visíveis a quem abrir o arquivo.
      </CaixaDeMarcar>
      {concorda && lugar === 'arquivo' && <CertificadoA1 {...props} />}
      {concorda && lugar === 'nuvem' && <CertificadoNaNuvem {...props} />}
      {concorda && lugar === 'programa' && <AssinaturaPorPrograma tipo="programa" {...props} />}
    </Cartao>
  )
}
