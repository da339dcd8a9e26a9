/*
 * Puts the event settings behind tabs, with a single wait for the configuration and the
 * eventos_modelos document. Once both are ready all the parts are mounted together and receive the
 * same cfg; changing tab just changes which one is hidden, so drafts in the others survive.
 */
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useEventosConfig } from '../noite/useEventosConfig'
import { AjustesDaPorta } from './AjustesDaPorta'
import { AjustesDoCadastro } from './AjustesDoCadastro'
import { AjustesDoRelatorio } from './AjustesDoRelatorio'
import { ModelosDeEmail } from './ModelosDeEmail'

const ABAS = [
  { valor: 'cadastro', rotulo: 'Cargos e cadastro' },
  { valor: 'emails', rotulo: 'E-mails' },
  { valor: 'relatorio', rotulo: 'Relatório da noite' },
  { valor: 'porta', rotulo: 'Porta e avisos' },
] as const

/**
 * The keys must match the valor entries in ABAS, since the page finds each component by that
 * value.
 */
const PARTES = {
  cadastro: AjustesDoCadastro,
  emails: ModelosDeEmail,
  relatorio: AjustesDoRelatorio,
  porta: AjustesDaPorta,
}

export function EventosMensagensPage() {
  const { cfg, pronto, erro } = useEventosConfig()
  // Just the state of the reading is kept, for the wait below; the tabs that need the content call
  // useDoc themselves.
  const { data: _, ...dosModelos } = useDoc('config', 'eventos_modelos')
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  return (
    <Pagina>
      <TituloDaPagina />
      <Segmentos valor={aba} opcoes={ABAS} aoMudar={setAba} rotulo="Partes dos ajustes" />
      <AguardarLeitura leitura={estadoDasLeituras({ carregando: !pronto, erro }, dosModelos)} oQue="os ajustes">
        {ABAS.map(({ valor }) => {
          const Parte = PARTES[valor]
          return (
            // Escondida, e não desmontada: o que se escreveu noutra aba ainda conta ao sair.
            <div key={valor} hidden={valor !== aba}>
              <Parte cfg={cfg} />
            </div>
          )
        })}
      </AguardarLeitura>
    </Pagina>
  )
}
