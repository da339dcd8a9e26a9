/*
 * Shows a month of benefits, one benefit at a time, with the address bar as the source of the
 * month and benefit on screen. Choosing either one rewrites the query string, which re-renders the
 * page and loads the matching data through useCentral. Error, loaded content and placeholder are
 * mutually exclusive, in that order of precedence.
 */
import { useSearchParams } from 'react-router'
import { ehMes } from '@/data/calendario/dias'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { AvisoDosOutrosPostos } from '@/escalas/postos/AvisoDosOutrosPostos'
import { type Beneficio, competenciaDoProximoPedido } from '../../compraDeBeneficio'
import { BENEFICIOS, ROTULOS_DOS_BENEFICIOS } from '../../pedidos/estados'
import { BotaoDoMesInteiro, FaixaDoMes } from './FaixaDoMes'
import { PainelDaRoteirizacao } from './PainelDaRoteirizacao'
import { type Central, useCentral } from './useCentral'
import { useRoteirizacao } from './useRoteirizacao'
import { VistaDoBeneficio } from './VistaDoBeneficio'

interface PropsDoMes {
  central: Central
  beneficio: Beneficio
  aoMudar: (beneficio: Beneficio) => void
}

/**
 * Kept apart from the page because useRoteirizacao needs a loaded central, and a hook cannot be
 * called conditionally.
 */
function OMes({ central, beneficio, aoMudar }: PropsDoMes) {
  const rotas = useRoteirizacao(central)
  const vistas = BENEFICIOS.map(valor => ({
    valor,
    rotulo: (
      <span>
        <span className="max-sm:hidden">{ROTULOS_DOS_BENEFICIOS[valor]}</span>
        <span className="sm:hidden">{valor}</span> ({central.linhas[valor].length})
      </span>
    ),
  }))
  // The key on VistaDoBeneficio remounts it when the benefit changes, dropping its local state;
  // the routing state lives here and survives.
  return (
    <>
      <div className="flex flex-wrap items-center gap-3">
        <Segmentos rotulo="Benefício" valor={beneficio} opcoes={vistas} aoMudar={aoMudar} />
        <FaixaDoMes central={central} />
      </div>
      <PainelDaRoteirizacao {...rotas} />
      <VistaDoBeneficio key={beneficio} central={central} beneficio={beneficio} rotas={rotas} />
    </>
  )
}

export function BeneficiosPage() {
  const [endereco, setEndereco] = useSearchParams()
  // A missing or malformed mes fails ehMes and falls back to the month of the next order. Wrapping
  // it in an array lets find both check and narrow the type.
  const mes = [endereco.get('mes')].find(ehMes) ?? competenciaDoProximoPedido()
  const beneficio = BENEFICIOS.find(um => um === endereco.get('beneficio')) ?? 'VT'
  const { central, erro } = useCentral(mes)
  // Both parameters are written each time, so changing one keeps the other, and replace avoids a
  // history entry per click.
  const ir = (para: { mes?: string; beneficio?: Beneficio }) =>
    setEndereco({ mes, beneficio, ...para }, { replace: true })
  // Keys on mes remount the button and the content, so an open window or a selection does not
  // carry over to another month.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Benefícios do mês"
        subtitulo="O que cada pessoa recebe no mês, e por quê, antes de montar os pedidos."
        acoes={
          <>
            <CampoMes setas valor={mes} aoMudar={outro => ir({ mes: outro })} />
            {central && <BotaoDoMesInteiro key={mes} central={central} />}
          </>
        }
      />
      <AvisoDosOutrosPostos />
      {erro ? (
        <ErroComTentar mensagem={erro} />
      ) : central ? (
        <OMes key={mes} central={central} beneficio={beneficio} aoMudar={outro => ir({ beneficio: outro })} />
      ) : (
        <Esqueleto linhas={6} altura="h-16" />
      )}
    </Pagina>
  )
}
