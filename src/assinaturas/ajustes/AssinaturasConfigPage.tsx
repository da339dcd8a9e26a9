/*
 * Shows the signature settings as tabs over a single reading of config/assinaturas. The page reads
 * the document, turns it into an editable config and, once it has loaded without error, mounts
 * every tab at once and hides all but the chosen one. ParteDosAjustes decides whether a tab gets
 * that config inside a FormularioDosAjustes or looks after its own data.
 */
import { useMemo } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { PainelDasIntegracoes } from '../integracoes/PainelDasIntegracoes'
import { EtiquetasEPastas } from '../organizar/EtiquetasEPastas'
import { CertificadoDigitalConfig } from './CertificadoDigitalConfig'
import { configParaEdicao } from './config'
import { FormularioDosAjustes } from './FormularioDosAjustes'
import { PadroesDoEnvio } from './PadroesDoEnvio'
import { PrazosDeGuarda } from './PrazosDeGuarda'
import { RecusaEEmail } from './RecusaEEmail'
import { SetoresEResponsaveis } from './SetoresEResponsaveis'

/** As que se salvam por si. */
const OUTRAS = {
  // Wrapped so that it takes no props and has its section around it, and can be rendered like the
  // others in this table.
  organizar: () => (
    <SecaoDaPagina>
      <EtiquetasEPastas />
    </SecaoDaPagina>
  ),
  integracoes: PainelDasIntegracoes,
  certificado: CertificadoDigitalConfig,
}

/**
 * These receive their props from FormularioDosAjustes, and each tab gets its own instance of that
 * form.
 */
const DOS_AJUSTES = {
  padroes: PadroesDoEnvio,
  setores: SetoresEResponsaveis,
  recusa: RecusaEEmail,
  guarda: PrazosDeGuarda,
}

/**
 * Sets the order of the tabs and the accepted values. Each valor must be a key of OUTRAS or of
 * DOS_AJUSTES: the casts in ParteDosAjustes hide a missing one from the type check, and it would
 * fail on rendering.
 */
const ABAS = [
  { valor: 'padroes', rotulo: 'Padrões do envio' },
  { valor: 'setores', rotulo: 'Setores e responsáveis' },
  { valor: 'recusa', rotulo: 'Recusa e e-mail' },
  { valor: 'guarda', rotulo: 'Prazos de guarda' },
  { valor: 'organizar', rotulo: 'Etiquetas e pastas' },
  { valor: 'integracoes', rotulo: 'Integrações' },
  { valor: 'certificado', rotulo: 'Certificado digital' },
] as const

interface PropsDaParte {
  valor: (typeof ABAS)[number]['valor']
  config: ReturnType<typeof configParaEdicao>
}

function ParteDosAjustes({ valor, config }: PropsDaParte) {
  if (valor in OUTRAS) {
    const Outra = OUTRAS[valor as keyof typeof OUTRAS]
    return <Outra />
  }
  const Parte = DOS_AJUSTES[valor as keyof typeof DOS_AJUSTES]
  return <FormularioDosAjustes config={config}>{partes => <Parte {...partes} />}</FormularioDosAjustes>
}

export function AssinaturasConfigPage() {
  const { data, carregando, erro } = useDoc('config', 'assinaturas')
  // Keeps the same config object while data is the same, so changing tabs does not hand the
  // mounted forms a new one.
  const config = useMemo(() => configParaEdicao(data), [data])
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  return (
    <Pagina>
      <TituloDaPagina subtitulo={config.atualizadoPorNome && `Quem salvou por último: ${config.atualizadoPorNome}.`} />
      <Segmentos valor={aba} opcoes={ABAS} aoMudar={setAba} rotulo="Partes das configurações" />
      {erro && <Aviso papel="alert">{mensagemDeErro(erro, 'ler as configurações')}</Aviso>}
      {carregando && <Esqueleto linhas={5} altura="h-16" />}
      {!carregando &&
        !erro &&
        ABAS.map(({ valor }) => (
          // Escondida, e não desmontada: o que se escreveu noutra aba ainda conta ao sair.
          <div key={valor} hidden={valor !== aba}>
            <ParteDosAjustes valor={valor} config={config} />
          </div>
        ))}
    </Pagina>
  )
}
