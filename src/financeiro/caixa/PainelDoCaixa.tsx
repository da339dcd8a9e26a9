/*
 * Shows one cash box: its balance and alerts, the differences waiting for approval, one day's
 * movements, and the windows that add to them. useCaixa supplies the state and the rules, which go
 * down to the children as they are. The panel itself keeps only the chosen day and which window is
 * open.
 */
import { ArrowLeft } from 'lucide-react'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { temPapel } from '@/sessao/permissoes/ator'
import type { ContaFinanceira } from '../contas/tipos'
import { lancaDespesas } from '../direitos'
import { cobrancaDeContagem } from './contagem'
import { DiaDoCaixa } from './DiaDoCaixa'
import { DiferencaPendente } from './DiferencaPendente'
import { JanelaDaContagem } from './JanelaDaContagem'
import { JanelaDoMovimento } from './JanelaDoMovimento'
import { JanelaDosParametros } from './JanelaDosParametros'
import { type CaixaLido, useCaixa } from './useCaixa'

/**
 * Pending differences appear here whatever day is selected below, since they come from the whole
 * state.
 */
function SituacaoDoCaixa({ estado, params }: CaixaLido) {
  // frase is null when no count is due, and the list of notices below skips it.
  const { frase } = cobrancaDeContagem(estado, hoje(), params)
  const contagem = estado.ultimaContagem
  return (
    <>
      <Indicadores
        itens={[
          { rotulo: 'Na gaveta', valor: estado.aberto ? formatarCentavos(estado.saldoCentavos) : 'Falta abrir' },
          {
            rotulo: 'Última contagem',
            valor: contagem ? diaBr(contagem.dia) : 'Nenhuma',
            apoio: contagem?.responsavel,
          },
          { rotulo: 'Faltas aceitas', valor: formatarCentavos(estado.faltasCentavos) },
          { rotulo: 'Sobras aceitas', valor: formatarCentavos(estado.sobrasCentavos) },
        ]}
      />
      {[frase, ...estado.avisos].map(aviso => aviso && <Aviso key={aviso}>{aviso}</Aviso>)}
      {estado.pendentes.map(linha => (
        <DiferencaPendente key={linha.movimento.id} linha={linha} />
      ))}
    </>
  )
}

export function PainelDoCaixa({ caixa, aoVoltar }: { caixa: ContaFinanceira; aoVoltar: () => void }) {
  const { ator } = useAuth()
  // lido carries estado and params, and estado is read below even while loading or after an error,
  // so useCaixa has to supply one from the first render.
  const { carregando, erro, ...lido } = useCaixa(caixa.id)
  // Passing the function itself makes React call it once, on the first render. A panel left open
  // past midnight keeps the day it started with.
  const [dia, setDia] = useState(hoje)
  // One value instead of a flag for each window, so two can't be open together; undefined means
  // none.
  const [janela, setJanela] = useState<'movimento' | 'contagem' | 'regras'>()
  const fechar = () => setJanela(undefined)
  const { aberto } = lido.estado
  // Writing needs a user with the expense right, an active box and a finished, successful read. An
  // account without the ativo field counts as active. Before the read ends, the button couldn't
  // tell whether to offer an opening or a movement.
  const lanca = ator && lancaDespesas(ator) && caixa.ativo !== false && !carregando && !erro
  // Na contagem cega, o saldo não pode ficar à vista atrás da janela.
  const escondido = janela === 'contagem' && lido.params.contagemCega
  return (
    <Pagina>
      <TituloDaPagina
        titulo={caixa.apelido}
        subtitulo="O saldo sai dos movimentos: um erro se corrige com outro lançamento."
        acoes={
          <>
            <Botao variante="fantasma" icone={<ArrowLeft aria-hidden size={16} />} onClick={aoVoltar}>
              Contas
            </Botao>
            {ator && temPapel(ator, 'Admin') && (
              <Botao variante="fantasma" onClick={() => setJanela('regras')}>
                Regras
              </Botao>
            )}
            {lanca && aberto && (
              <Botao variante="secundario" onClick={() => setJanela('contagem')}>
                Contar o dinheiro
              </Botao>
            )}
            {lanca && (
              <Botao onClick={() => setJanela('movimento')}>{aberto ? 'Lançar movimento' : 'Abrir o caixa'}</Botao>
            )}
          </>
        }
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o caixa')} />}
      {carregando && <Esqueleto linhas={4} altura="h-12" />}
      {!carregando && !erro && !escondido && (
        <>
          <SituacaoDoCaixa {...lido} />
          <DiaDoCaixa estado={lido.estado} dia={dia} aoMudar={setDia} />
        </>
      )}
      {janela === 'movimento' && <JanelaDoMovimento {...lido} caixa={caixa} dia={dia} aoFechar={fechar} />}
      {janela === 'contagem' && <JanelaDaContagem {...lido} aoFechar={fechar} />}
      {janela === 'regras' && <JanelaDosParametros params={lido.params} aoFechar={fechar} />}
    </Pagina>
  )
}
