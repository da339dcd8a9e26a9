import { useMemo } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { EtiquetasEPastas } from '../organizar/EtiquetasEPastas'
import { CertificadoDigitalConfig } from './CertificadoDigitalConfig'
import { configParaEdicao } from './config'
import { FormularioDosAjustes } from './FormularioDosAjustes'
import { PadroesDoEnvio } from './PadroesDoEnvio'
import { PrazosDeGuarda } from './PrazosDeGuarda'
import { RecusaEEmail } from './RecusaEEmail'
import { SetoresEResponsaveis } from './SetoresEResponsaveis'

const DOS_AJUSTES = {
  padroes: PadroesDoEnvio,
  setores: SetoresEResponsaveis,
  recusa: RecusaEEmail,
  guarda: PrazosDeGuarda,
}

const ABAS = [
  { valor: 'padroes', rotulo: 'Padrões do envio' },
  { valor: 'setores', rotulo: 'Setores e responsáveis' },
  { valor: 'recusa', rotulo: 'Recusa e e-mail' },
  { valor: 'guarda', rotulo: 'Prazos de guarda' },
  { valor: 'organizar', rotulo: 'Etiquetas e pastas' },
  { valor: 'certificado', rotulo: 'Certificado digital' },
] as const

export function AssinaturasConfigPage() {
  const { data, loading, error } = useDoc('config', 'assinaturas')
  const config = useMemo(() => configParaEdicao(data), [data])
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  return (
    <Pagina>
      <TituloDaPagina subtitulo={config.atualizadoPorNome && `Quem salvou por último: ${config.atualizadoPorNome}.`} />
      <Segmentos valor={aba} opcoes={ABAS} onChange={setAba} rotulo="Partes das configurações" />
      {error && <Aviso papel="alert">{mensagemDeErro(error, 'ler as configurações')}</Aviso>}
      {loading && <Esqueleto linhas={5} altura="h-16" />}
      {!loading &&
        !error &&
        ABAS.map(({ valor }) => {
          const Parte = valor === 'certificado' || valor === 'organizar' ? null : DOS_AJUSTES[valor]
          return (
            // Escondida, e não desmontada: o que se escreveu noutra aba ainda conta ao sair.
            <div key={valor} hidden={valor !== aba}>
              {Parte ? (
                <FormularioDosAjustes config={config}>{partes => <Parte {...partes} />}</FormularioDosAjustes>
              ) : valor === 'organizar' ? (
                <SecaoDaPagina>
                  <EtiquetasEPastas />
                </SecaoDaPagina>
              ) : (
                <CertificadoDigitalConfig />
              )}
            </div>
          )
        })}
    </Pagina>
  )
}
