import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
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

const PARTES = {
  cadastro: AjustesDoCadastro,
  emails: ModelosDeEmail,
  relatorio: AjustesDoRelatorio,
  porta: AjustesDaPorta,
}

export function EventosMensagensPage() {
  const { cfg, pronto } = useEventosConfig()
  const [aba, setAba] = useVistaDaTela('aba', ABAS)
  return (
    <Pagina>
      <TituloDaPagina />
      <Segmentos valor={aba} opcoes={ABAS} onChange={setAba} rotulo="Partes dos ajustes" />
      {!pronto && <Esqueleto linhas={5} altura="h-24" />}
      {pronto &&
        ABAS.map(({ valor }) => {
          const Parte = PARTES[valor]
          return (
            // Escondida, e não desmontada: o que se escreveu noutra aba ainda conta ao sair.
            <div key={valor} hidden={valor !== aba}>
              <Parte cfg={cfg} />
            </div>
          )
        })}
    </Pagina>
  )
}
