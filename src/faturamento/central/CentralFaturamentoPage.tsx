/*
 * Draws the frame shared by the screens of the central: title, tab switcher, month field, the body
 * and the detail of an open fatura. The month and the open fatura live in the address, not in
 * local state, so they change through mudarNoEndereco. In the body an error takes precedence over
 * loading, and loading over the children. The detail is drawn outside that choice, so it can be
 * open in any of the three cases.
 */
import type { ReactNode } from 'react'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { useNavegar } from '@/shell/inicio/navegar'
import { DetalheDaFatura } from './detalhe/DetalheDaFatura'
import { type AbaDaCentral, enderecoNaCentral } from './enderecos'
import type { Central } from './useCentral'

const ABAS = { painel: 'Painel', 'a-faturar': 'A faturar', faturas: 'Faturas' }

const SUBTITULOS: Record<AbaDaCentral, string> = {
  painel: 'Quanto o mês valia, quanto foi faturado e quanto entrou.',
  'a-faturar': 'Contratos, previstas e medições que ainda não têm fatura emitida.',
  faturas: 'Todas as faturas, do rascunho ao último recebimento.',
}

interface Props {
  aba: AbaDaCentral
  central: Central
  /** O que a aba lê por conta própria ainda não chegou. */
  carregando?: boolean
  /**
   * Drawn beside the title, so they stay visible while the body shows an error or the skeleton.
   */
  acoes?: ReactNode
  children: ReactNode
}

/** A moldura das três abas: cada uma é uma tela do menu, com o seu endereço. */
export function CentralFaturamentoPage({ aba, central, carregando, acoes, children }: Props) {
  // Used by the tab switcher, which passes the current month along so that changing tabs keeps it.
  const navegar = useNavegar()
  const { parametros, mudarNoEndereco } = central
  // Id of the fatura to show over the page. It is also the key of the detail, so going from one
  // fatura to another remounts it instead of carrying over its state; closing writes an empty
  // value.
  const aberta = parametros.get('fatura')
  return (
    <Pagina>
      <TituloDaPagina subtitulo={SUBTITULOS[aba]} acoes={acoes} />
      <div className="flex flex-wrap items-end justify-between gap-3">
        {/* No computador o menu ao lado já as mostra. */}
        <div className="min-w-0 lg:hidden">
          <Segmentos
            rotulo="Abas da central"
            valor={aba}
            opcoes={ABAS}
            aoMudar={outra => navegar(enderecoNaCentral({ aba: outra }, parametros.get('mes')))}
          />
        </div>
        {aba !== 'faturas' && <CampoMes setas valor={central.competencia} aoMudar={mes => mudarNoEndereco({ mes })} />}
      </div>
      {central.erro ? (
        <ErroComTentar mensagem={mensagemDeErro(central.erro, 'ler o faturamento')} />
      ) : central.carregando || carregando ? (
        <Esqueleto linhas={6} altura="h-16" />
      ) : (
        children
      )}
      {aberta && (
        <DetalheDaFatura key={aberta} id={aberta} central={central} aoFechar={() => mudarNoEndereco({ fatura: '' })} />
      )}
    </Pagina>
  )
}
