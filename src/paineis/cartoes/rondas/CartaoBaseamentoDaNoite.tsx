import { onde } from '@nuvem/cliente/banco'
import { Radar } from 'lucide-react'
import { diaEMes } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { tomDoPercentual } from '@/data/ui/graficos/estiloDoGrafico'
import { periodoDasNoites } from '@/rondas/programar/rondaProgramacao'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { DuasListas } from '../../quadro/moldura/DuasListas'
import { MotivoDoCartao } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'

export function CartaoBaseamentoDaNoite() {
  const painel = usePainel()
  const { hoje, estilo, clientes, postoNaEmpresa } = painel
  const { de: ontem } = periodoDasNoites(hoje)
  const lidos = useColecaoConferida('rondas_resumos', onde('data', '==', ontem))
  const estado = estadoDasLeituras(lidos, leituraDosCadastros(painel))
  const resumos = lidos.data.filter(({ clienteId }) => postoNaEmpresa?.({ clienteId, data: ontem }))
  const placar = resumos
    .flatMap(({ clienteId, placar: janelas }) => (janelas ?? []).map(janela => ({ ...janela, clienteId })))
    .filter(({ pct }) => typeof pct === 'number')
    .sort((a, b) => a.pct - b.pct)
  const semPlacar = resumos.filter(({ placar: janelas }) => !janelas?.length)

  const titulo = `Baseamento de ${diaEMes(ontem)}`
  if (!clientes || estado.erro || estado.carregando)
    return (
      <CartaoSemLeitura
        titulo={titulo}
        icone={<Radar />}
        leitura={estado}
        motivo="Não consegui ler o resumo da noite."
      />
    )
  if (!resumos.length) return null
  const clienteDe = mapaPorId(clientes)
  const nomeDe = (id: string) => clienteDe.get(id)?.nome ?? 'cliente não encontrado'
  const abaixo = placar.filter(({ metaCumprida }) => metaCumprida === false).length
  const notaDaMeta = abaixo === 1 ? 'janela ficou' : 'janelas ficaram'
  return (
    <MolduraDoCartao
      titulo={titulo}
      icone={<Radar />}
      tom={abaixo ? 'atencao' : 'neutro'}
      rodape={`apurado pelo servidor às 6h10 sobre a noite inteira — a tela só lê o placar${
        abaixo ? ` · ${abaixo} ${notaDaMeta} abaixo da meta do contrato` : ''
      }`}
      atalho={{ para: '/app/rondas', texto: 'abrir as rondas de ponto base' }}
    >
      <DuasListas
        primeira={placar}
        daPrimeira={aVista => (
          <BarrasHorizontais
            estilo={estilo}
            maximo={100}
            formatar={valor => `${valor}%`}
            linhas={aVista.map(({ clienteId, janela, pct, noPonto, minutos, metaCumprida }) => ({
              rotulo: `${nomeDe(clienteId)} · ${janela || 'janela sem horário'}`,
              valor: pct,
              tom: metaCumprida === undefined ? tomDoPercentual(pct) : metaCumprida ? 'bom' : 'ruim',
              apoio: Number.isFinite(noPonto) && Number.isFinite(minutos) && `${noPonto}/${minutos} min`,
            }))}
          />
        )}
        segunda={semPlacar}
        daSegunda={aVista =>
          aVista.map(({ id, clienteId, motivo }) => (
            <MotivoDoCartao key={id}>
              {nomeDe(clienteId)}: sem placar da noite{motivo ? ` — ${motivo}` : ''}
            </MotivoDoCartao>
          ))
        }
      />
    </MolduraDoCartao>
  )
}
