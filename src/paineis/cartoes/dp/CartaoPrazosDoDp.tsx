import { Clock } from 'lucide-react'
import { contarPrazosPorTipo, type RespostaDosPrazos } from '@/cadastro/prazos/tiposDePrazo'
import { usePrazosDoDp } from '@/cadastro/prazos/usePrazosDoDp'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { inteiro } from '@/data/texto/numeros'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { useParametrosDP } from '@/folha/parametros'
import { avisosDoDpForaDoPadrao } from '@/folha/parametros/avisosDoDp'
import { usePainel } from '../../quadro/chao/usePainel'
import { LinhaDeTudoCerto, LinhaDoCartao, MotivoDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

const TITULO = 'Prazos do DP'

function Lacunas({ lacunas }: Pick<RespostaDosPrazos, 'lacunas'>) {
  const janela = useJanelaDaLista(lacunas.length)
  return (
    <>
      {lacunas.slice(janela.inicio, janela.fim).map(({ chave, frase, ondeResolver }) => (
        <LinhaDoCartao key={chave}>
          {frase} <TextoApagado>— resolve-se em {ondeResolver}</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </>
  )
}

function janelasDeAviso(parametros: Parameters<typeof avisosDoDpForaDoPadrao>[0]): string {
  const mudadas = avisosDoDpForaDoPadrao(parametros).map(
    ({ rotulo, dias, padrao }) => `${rotulo} em ${dias} dias (padrão ${padrao})`,
  )
  return mudadas.length
    ? `janelas de aviso fora do padrão: ${mudadas.join(' · ')}`
    : 'janelas de aviso no padrão do sistema'
}

function PrazosApurados({ prazos, resumo, hoje, lacunas = [] }: RespostaDosPrazos) {
  const { estilo } = usePainel()
  const { config, carregadoDoBanco } = useParametrosDP()
  const tipos = contarPrazosPorTipo(prazos)
  const janela = useJanelaDaLista(tipos.length)
  const comVencido = new Set<string>(prazos.flatMap(({ tipo, situacao }) => (situacao === 'vencido' ? tipo : [])))
  const vencidos = inteiro(resumo.vencidos)
  const vencendo = inteiro(resumo.vencendo)
  const contagem = [vencidos > 0 && pluralizar(vencidos, 'vencido', 'vencidos'), vencendo > 0 && `${vencendo} vencendo`]
    .filter(Boolean)
    .join(' · ')
  const moldura = {
    icone: <Clock />,
    rodape: [`apurado pelo servidor em ${diaBr(hoje) || '—'}`, carregadoDoBanco && janelasDeAviso(config)]
      .filter(Boolean)
      .join(' · '),
    atalho: { para: '/app/prazos-dp', texto: 'abrir a tela de prazos' },
  }
  if (!contagem)
    return (
      <MolduraDoCartao titulo={TITULO} tom="bom" {...moldura}>
        <LinhaDeTudoCerto>Nenhum prazo vencido nem vencendo.</LinhaDeTudoCerto>
        <Lacunas lacunas={lacunas} />
      </MolduraDoCartao>
    )
  return (
    <MolduraDoCartao titulo={`${TITULO} — ${contagem}`} tom={vencidos > 0 ? 'ruim' : 'atencao'} {...moldura}>
      <BarrasHorizontais
        estilo={estilo}
        linhas={tipos.slice(janela.inicio, janela.fim).map(({ tipo, rotulo, n }) => ({
          rotulo,
          valor: n,
          tom: comVencido.has(tipo) ? 'ruim' : 'atencao',
        }))}
      />
      <MaisDaLista de={janela} />
      <Lacunas lacunas={lacunas} />
    </MolduraDoCartao>
  )
}

/** Quem conta é o servidor: sem a resposta dele não se mostra número nenhum. */
export function CartaoPrazosDoDp() {
  const { resposta, erro } = usePrazosDoDp(usePainel().hoje)
  if (resposta && !erro) return <PrazosApurados {...resposta} />
  return (
    <MolduraDoCartao titulo={TITULO} icone={<Clock />}>
      <MotivoDoCartao>
        {erro
          ? 'Não consegui conferir os prazos agora. Este bloco não mostra zero quando não sabe — abra a tela de prazos para conferir.'
          : 'Conferindo os prazos do DP…'}
      </MotivoDoCartao>
    </MolduraDoCartao>
  )
}
