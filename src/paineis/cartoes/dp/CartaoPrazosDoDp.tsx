/*
 * Shows the DP deadlines counted by the server, as bars per type plus a list of gaps that stop
 * some deadlines from being counted. The outer component obtains the answer and renders the inner
 * one only when it arrived without error; otherwise it explains why there are no numbers. The
 * inner one takes its totals from the server's summary and its bars from the list of deadlines.
 */
import { Clock } from 'lucide-react'
import { useParametrosDP } from '@/cadastro/parametros'
import { avisosDoDpForaDoPadrao } from '@/cadastro/parametros/avisosDoDp'
import { contarPrazosPorTipo, type RespostaDosPrazos } from '@/cadastro/prazos/tiposDePrazo'
import { usePrazosDoDp } from '@/cadastro/prazos/usePrazosDoDp'
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { inteiro } from '@/data/texto/numeros'
import { BarrasHorizontais } from '@/data/ui/graficos/BarrasHorizontais'
import { usePainel } from '../../quadro/chao/usePainel'
import { DuasListas } from '../../quadro/moldura/DuasListas'
import { LinhaDeTudoCerto, LinhaDoCartao, MotivoDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'

const TITULO = 'Prazos do DP'

/**
 * Names the warning windows that differ from the default. With the ASO window at 45 days against a
 * default of 30, the text holds "Exame ocupacional (ASO) em 45 dias (padrão 30)".
 */
function janelasDeAviso(parametros: Parameters<typeof avisosDoDpForaDoPadrao>[0]): string {
  const mudadas = avisosDoDpForaDoPadrao(parametros).map(
    ({ rotulo, dias, padrao }) => `${rotulo} em ${dias} dias (padrão ${padrao})`,
  )
  return mudadas.length
    ? `janelas de aviso fora do padrão: ${mudadas.join(' · ')}`
    : 'janelas de aviso no padrão do sistema'
}

/**
 * The hoje used here is the day in the server's answer, not the panel's day, so the footer dates
 * the count itself.
 */
function PrazosApurados({ prazos, resumo, hoje, lacunas = [] }: RespostaDosPrazos) {
  const { estilo } = usePainel()
  const { config, carregadoDoBanco } = useParametrosDP()
  const tipos = contarPrazosPorTipo(prazos)
  // Types with at least one overdue deadline; their bar turns 'ruim' even if the other deadlines
  // of that type are only approaching. flatMap flattens arrays only, so the type string goes in
  // whole and [] adds nothing.
  const comVencido = new Set<string>(prazos.flatMap(({ tipo, situacao }) => (situacao === 'vencido' ? tipo : [])))
  const vencidos = inteiro(resumo.vencidos)
  const vencendo = inteiro(resumo.vencendo)
  // One overdue and one approaching give "1 vencido · 1 vencendo". With both at zero the string is
  // empty, and that emptiness drops the title suffix, shows the all-clear line and hides the bars.
  const contagem = [vencidos > 0 && pluralizar(vencidos, 'vencido', 'vencidos'), vencendo > 0 && `${vencendo} vencendo`]
    .filter(Boolean)
    .join(' · ')
  // The note on warning windows waits for carregadoDoBanco, so values not yet read from the
  // database are not presented as the configured ones.
  const moldura = {
    icone: <Clock />,
    rodape: [`apurado pelo servidor em ${diaBr(hoje) || '—'}`, carregadoDoBanco && janelasDeAviso(config)]
      .filter(Boolean)
      .join(' · '),
    atalho: { para: '/app/prazos-dp', texto: 'abrir a tela de prazos' },
  }
  return (
    <MolduraDoCartao
      titulo={contagem ? `${TITULO} — ${contagem}` : TITULO}
      tom={vencidos > 0 ? 'ruim' : vencendo > 0 ? 'atencao' : 'bom'}
      {...moldura}
    >
      {!contagem && <LinhaDeTudoCerto>Nenhum prazo vencido nem vencendo.</LinhaDeTudoCerto>}
      <DuasListas
        primeira={contagem ? tipos : []}
        daPrimeira={aVista => (
          <BarrasHorizontais
            estilo={estilo}
            linhas={aVista.map(({ tipo, rotulo, n }) => ({
              rotulo,
              valor: n,
              tom: comVencido.has(tipo) ? 'ruim' : 'atencao',
            }))}
          />
        )}
        segunda={lacunas}
        daSegunda={aVista =>
          aVista.map(({ chave, frase, ondeResolver }) => (
            <LinhaDoCartao key={chave}>
              {frase} <TextoApagado>— resolve-se em {ondeResolver}</TextoApagado>
            </LinhaDoCartao>
          ))
        }
      />
    </MolduraDoCartao>
  )
}

/** Quem conta é o servidor: sem a resposta dele não se mostra número nenhum. */
export function CartaoPrazosDoDp() {
  // An error wins over an answer that may still be held, so old numbers don't stay on screen after
  // a failure. With neither, the block is marked busy.
  const { resposta, erro } = usePrazosDoDp(usePainel().hoje)
  if (resposta && !erro) return <PrazosApurados {...resposta} />
  return (
    <MolduraDoCartao titulo={TITULO} icone={<Clock />}>
      <div aria-busy={!erro}>
        <MotivoDoCartao>
          {erro
            ? 'Não consegui conferir os prazos agora. Este bloco não mostra zero quando não sabe — abra a tela de prazos para conferir.'
            : 'Conferindo os prazos do DP…'}
        </MotivoDoCartao>
      </div>
    </MolduraDoCartao>
  )
}
