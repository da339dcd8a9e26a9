/*
 * Classifies the month's contracts by margin and lists them with a tone, a result and their
 * alerts. The margins come from useMargensDoMes and the target from the parameters, and
 * saudeDosContratos joins the two into rows and counts. The card waits for both sources, since the
 * levels depend on the target, and is hidden when there are no contracts.
 */
import { HeartPulse } from 'lucide-react'
import { useParametrosDP } from '@/cadastro/parametros'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { percentualEmTexto } from '@/data/texto/numeros'
import type { TomDoGrafico } from '@/data/ui/graficos/estiloDoGrafico'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, SoDePerto, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { type NivelDoContrato, saudeDosContratos } from './saudeDosContratos'
import { useMargensDoMes } from './useMargensDoMes'

const TITULO = 'Saúde dos contratos'
/**
 * Typed by level, so adding a level requires a tone here. A tight margin and missing revenue share
 * the attention tone.
 */
const TONS: Readonly<Record<NivelDoContrato, TomDoGrafico>> = {
  prejuizo: 'ruim',
  apertado: 'atencao',
  'sem-receita': 'atencao',
  saudavel: 'bom',
}

export function CartaoSaudeDosContratos() {
  const { analises, leitura: dasMargens, porque, mes, dre, nomeDoCliente, semFolha, semEmpresa } = useMargensDoMes()
  const { config, carregando: lendoOAlvo } = useParametrosDP()
  // The parameters contribute just their loading flag, so the error shown can come only from the
  // margins.
  const leitura = estadoDasLeituras(dasMargens, { carregando: lendoOAlvo })
  // The value is falsy until the analyses exist and the target has loaded. Classifying sooner
  // would measure contracts against a target that may still change.
  const saude = analises && !lendoOAlvo && saudeDosContratos(analises.contratos, config.margemAlvoPct)
  // As a hook it must run before the returns, so a length of 0 stands in while there is no result.
  const janela = useJanelaDaLista(saude ? saude.linhas.length : 0)
  if (!saude)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<HeartPulse />}
        leitura={leitura}
        motivo={porque(
          'Não consegui ler faturas e despesas agora — contrato pintado pela metade manda renegociar o que não precisa.',
        )}
      />
    )
  if (!saude.linhas.length) return null
  const { linhas, saudaveis, apertados, semReceita, prejuizo, cobertura } = saude
  // The worst level wins: one loss makes the card red whatever the other counts are. With no loss,
  // 1 tight and 1 without revenue add up to 2 and give attention; with both at 0 the card is good.
  // The counts cover all contracts, not just the visible rows. Alert texts serve as React keys, so
  // they must not repeat within a contract.
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<HeartPulse />}
      tom={prejuizo ? 'ruim' : apertados + semReceita ? 'atencao' : 'bom'}
      rodape={`${semFolha}competência ${mes} · ${saudaveis} no alvo · ${apertados} apertado(s) · ${prejuizo} no prejuízo · ${cobertura}${semEmpresa}`}
      atalho={{ para: dre, texto: 'abrir a margem por contrato' }}
    >
      {linhas.slice(janela.inicio, janela.fim).map(linha => (
        <LinhaDoCartao key={linha.contratoId} tom={TONS[linha.nivel]}>
          <div className="flex items-start justify-between gap-3">
            <div className="min-w-0">
              <b>{linha.contratoNumero || 'sem número'}</b>
              <TextoApagado>
                {' '}
                · {nomeDoCliente(linha.clienteId) ?? seNaoVeio('clientes', 'cliente removido')}
              </TextoApagado>
              <SoDePerto>
                {linha.alertas.map(alerta => (
                  <p key={alerta} className="text-[0.85em]">
                    {alerta}
                  </p>
                ))}
              </SoDePerto>
            </div>
            <div className="shrink-0 text-right tabular-nums">
              <b>{formatarCentavos(linha.resultadoCentavos)}</b>
              <br />
              <TextoApagado>
                {linha.receitaCentavos > 0 ? percentualEmTexto(linha.resultadoPct) : 'sem receita'}
              </TextoApagado>
            </div>
          </div>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
