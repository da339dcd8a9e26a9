import { onde } from '@nuvem/cliente/banco'
import { ListChecks } from 'lucide-react'
import { somarDias } from '@/data/calendario/dias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDeTudoCerto, LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'
import { linhasDosChecklists } from './linhasDosChecklists'

const TITULO = 'Checklist de hoje'

export function CartaoChecklistDeHoje() {
  const painel = usePainel()
  const { hoje, agora, postoNaEmpresa } = painel
  const modelos = useColecaoConferida('checklists')
  const execucoes = useColecaoConferida('checklists_execucoes', onde('data', '>=', somarDias(hoje, -1)))
  const acoes = useColecaoConferida('checklists_acoes', onde('status', '==', 'aberta'))
  const estado = estadoDasLeituras(modelos, execucoes, acoes, leituraDosCadastros(painel))
  const doDia =
    postoNaEmpresa && !estado.erro && !estado.carregando
      ? linhasDosChecklists({
          modelos: modelos.data,
          execucoes: execucoes.data,
          acoes: acoes.data,
          hoje,
          agora,
          naEmpresa: postoNaEmpresa,
        })
      : null
  const janela = useJanelaDaLista(doDia?.linhas.length ?? 0)
  if (!doDia)
    return (
      <CartaoSemLeitura
        titulo={TITULO}
        icone={<ListChecks />}
        leitura={estado}
        motivo="não consegui ler os checklists agora"
      />
    )
  const { linhas, previstos, feitos, correcoesAtrasadas } = doDia
  const rodape = [
    previstos > 0 && pluralizar(previstos, 'previsto hoje', 'previstos hoje'),
    correcoesAtrasadas > 0 && pluralizar(correcoesAtrasadas, 'correção atrasada', 'correções atrasadas'),
    'a hora-limite é a do modelo',
  ]
  const pede = (tom: string) => linhas.some(linha => linha.tom === tom)
  return (
    <MolduraDoCartao
      titulo={previstos ? `${TITULO} · ${feitos} de ${previstos} feitos` : TITULO}
      icone={<ListChecks />}
      tom={pede('ruim') ? 'ruim' : pede('atencao') ? 'atencao' : 'neutro'}
      rodape={previstos || linhas.length ? rodape.filter(Boolean).join(' · ') : undefined}
      atalho={{ para: '/app/tarefas', texto: 'abrir os checklists' }}
    >
      {!linhas.length && (
        <LinhaDeTudoCerto>
          {previstos ? 'Todos os checklists de hoje em dia.' : 'Nenhum checklist de rotina previsto para hoje.'}
        </LinhaDeTudoCerto>
      )}
      {linhas.slice(janela.inicio, janela.fim).map(({ id, tom, nome, texto }) => (
        <LinhaDoCartao key={id} tom={tom}>
          <b>{nome}</b>
          <TextoApagado> · {texto}</TextoApagado>
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
