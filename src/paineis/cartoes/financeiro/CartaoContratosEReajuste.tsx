/*
 * Gathers the contracts that need a decision: those past their end but still active, those on
 * their way out, and those due for a price adjustment. Active contracts of the chosen company are
 * read against their closures to give the first list; the ones found to be ended are then kept out
 * of the adjustment suggestions. Both lists become rows of one shape, with the contracts to act on
 * first, and a shared window decides which rows are on view. The indices only feed the suggestions
 * and the footer.
 */
import { FileClock } from 'lucide-react'
import { useMemo } from 'react'
import { abertoNoDia } from '@/cadastro/organizacao/situacaoDoPosto'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { pluralizar } from '@/data/texto/basico'
import { contratoDoPosto } from '@/escalas/lotar/contratoDoPosto'
import type { Posto } from '@/escalas/tipos'
import { contratoNoMes } from '@/faturamento/contratos/contratoNoMes'
import {
  contratosADesmobilizar,
  type EncerramentoDeContrato,
  situacaoDoContrato,
} from '@/faturamento/contratos/contratoSituacao'
import { type IndicesDeReajuste, sugestoesDeReajuste } from '@/faturamento/contratos/reajusteContrato'
import type { Contrato } from '@/faturamento/tipos'
import { leituraDosCadastros, usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

/** Os que venceram e seguem ativos, e os que estão de saída: cada um numa lista só. */
export function contratosParaAgir(
  contratos: readonly Contrato[],
  encerramentos: readonly EncerramentoDeContrato[],
  hoje: string,
) {
  const porContrato = agruparPor(encerramentos, ({ contratoId }) => contratoId)
  // A contract without closures gets an empty list, so its situation is still worked out from the
  // contract itself and the day.
  const vencidos = contratos
    .map(contrato => ({ contrato, leitura: situacaoDoContrato(contrato, porContrato.get(contrato.id) ?? [], hoje) }))
    .filter(({ leitura }) => leitura.situacao === 'vencido')
  return [...vencidos, ...contratosADesmobilizar(contratos, porContrato, hoje)]
}

/** Com os contratos de todas as empresas, também os já acabados: um posto pode ser de qualquer deles. */
function comPostoPorRecolher(
  contratos: readonly Contrato[],
  postos: readonly Posto[],
  encerramentos: readonly EncerramentoDeContrato[],
  hoje: string,
): (contrato: Contrato) => boolean {
  const porContrato = agruparPor(encerramentos, ({ contratoId }) => contratoId)
  // In force here means anything but ended: a contract past its end that was never closed still
  // counts and still holds its posts.
  const emVigor = (contrato: Contrato) =>
    situacaoDoContrato(contrato, porContrato.get(contrato.id) ?? [], hoje).situacao !== 'encerrado'
  const contratoDe = contratoDoPosto(contratos, emVigor)
  // Clients with at least one contract in force. An open post of theirs that matches no contract
  // is not blamed on the ones that ended.
  const atendidos = new Set(contratos.filter(emVigor).map(({ clienteId }) => clienteId))
  const abertos = postos.filter(posto => abertoNoDia(posto, hoje))
  // A post without a contract puts undefined in the set, which matches no contract id.
  const comPosto = new Set(abertos.map(posto => contratoDe(posto)?.id))
  // De vários contratos que acabaram, não se sabe de qual é o posto que ficou.
  const deAlgum = abertos.filter(posto => !contratoDe(posto) && !atendidos.has(posto.clienteId))
  const clientes = new Set(deAlgum.map(({ clienteId }) => clienteId))
  // Either the post points to this very contract, or the client has an open post and no contract
  // left in force. In the second case each contract of that client passes: with two ended and one
  // post left, both stay on the card.
  return ({ id, clienteId }) => comPosto.has(id) || clientes.has(clienteId)
}

export function CartaoContratosEReajuste() {
  const painel = usePainel()
  const { hoje, contratos, postos, clientes, empresaDoRecorte } = painel
  const lidos = useColecaoConferida<EncerramentoDeContrato & { id: string }>('contratos_encerramentos')
  const encerramentos = lidos.data
  // Sem os índices, o cartão ainda diz que contrato faz aniversário: só não sugere o valor.
  const { data: indices, carregando: lendoIndices } = useDoc<IndicesDeReajuste & { id: string }>('config', 'indices')
  // Only the loading of the indices is passed on. Waiting for them keeps the card from saying for
  // a moment that there is no table.
  const leitura = estadoDasLeituras(leituraDosCadastros(painel), lidos, { carregando: lendoIndices })
  const ativos = useMemo(
    () =>
      (contratos ?? []).filter(
        contrato =>
          contratoNoMes(contrato, hoje).status === 'Ativo' && passaNaEmpresa(contrato.empresaId, empresaDoRecorte),
      ),
    [contratos, empresaDoRecorte, hoje],
  )
  const saindo = useMemo(() => contratosParaAgir(ativos, encerramentos, hoje), [ativos, encerramentos, hoje])
  // Only ended contracts enter the set; one that is past its end but still running stays out, so
  // it can still receive an adjustment suggestion.
  const encerrados = useMemo(
    () => new Set(saindo.flatMap(({ contrato: { id }, leitura: l }) => (l.situacao === 'encerrado' ? id : []))),
    [saindo],
  )
  const reajustes = useMemo(
    () => sugestoesDeReajuste({ contratos: ativos.filter(({ id }) => !encerrados.has(id)), hoje, indices }),
    [ativos, encerrados, hoje, indices],
  )
  // What has not ended always stays. An ended contract stays only while its reading raises an
  // alert or a post is still to be collected.
  const agir = useMemo(() => {
    const temPosto = comPostoPorRecolher(contratos ?? [], postos ?? [], encerramentos, hoje)
    // O que acabou e já não tem posto por recolher não pede nada a ninguém: ficaria aqui para sempre.
    return saindo.filter(({ contrato, leitura: l }) => !encerrados.has(contrato.id) || l.alerta || temPosto(contrato))
  }, [saindo, encerrados, encerramentos, contratos, postos, hoje])
  const total = agir.length + reajustes.length
  const janela = useJanelaDaLista(total)
  // Without contracts the lists above are computed from an empty array and the total would be
  // zero; this test keeps that from making the card vanish as if nothing were pending.
  if (!contratos || leitura.erro || leitura.carregando)
    return (
      <CartaoSemLeitura
        titulo="Contrato vencendo e reajuste"
        icone={<FileClock />}
        leitura={leitura}
        motivo="Não consegui ler os contratos agora — prefiro não dizer que está tudo em dia."
      />
    )
  if (!total) return null
  const clienteDe = mapaPorId(clientes ?? [])
  // Negative days mean the anniversary is behind: -3 counts, while 0, the day itself, does not.
  const passaram = reajustes.filter(({ diasParaAniversario }) => diasParaAniversario < 0).length
  // The prefix keeps the keys apart when one contract has a row of each kind. The order matters
  // too: the slice below counts on the adjustments starting at agir.length.
  const linhas = [
    ...agir.map(({ contrato, leitura: { texto, alerta } }) => ({
      chave: `contrato/${contrato.id}`,
      clienteId: contrato.clienteId,
      numero: contrato.numero,
      texto,
      grave: alerta,
    })),
    ...reajustes.map(({ contratoId, clienteId, numero, explicacao, diasParaAniversario }) => ({
      chave: `reajuste/${contratoId}`,
      clienteId,
      numero,
      texto: explicacao,
      grave: diasParaAniversario < 0,
    })),
  ]
  // Onde o resto fica atrás do "ver todas", ao menos um reajuste aparece; onde as páginas passam, cada linha tem a sua.
  const deAgir = !janela.paginado && reajustes.length ? Math.max(1, janela.limite - 1) : total
  // With a limit of 5, 8 contracts to act on and 3 adjustments, deAgir is 4: rows 0 to 3 are
  // shown, then row 8, the first adjustment. With only 3 to act on, the plain window already
  // reaches the adjustments. When paginated, deAgir equals the total, so the first branch is never
  // taken.
  const aVista =
    agir.length > deAgir
      ? [...linhas.slice(0, deAgir), ...linhas.slice(agir.length, agir.length + janela.limite - deAgir)]
      : linhas.slice(janela.inicio, janela.fim)
  const rodape = [
    `${pluralizar(ativos.length, 'contrato ativo conferido', 'contratos ativos conferidos')}`,
    passaram > 0 &&
      `${pluralizar(passaram, 'aniversário já passou', 'aniversários já passaram')} sem reajuste — cada mês perdido não volta`,
    indices?.atualizadoEm
      ? `índices do Banco Central atualizados em ${diaBr(indices.atualizadoEm)}`
      : 'sem tabela de índices: a sugestão de reajuste não sai',
  ]
  return (
    <MolduraDoCartao
      titulo={pluralizar(total, 'contrato pede atenção', 'contratos pedem atenção')}
      icone={<FileClock />}
      tom={linhas.some(({ grave }) => grave) ? 'ruim' : 'atencao'}
      rodape={rodape.filter(Boolean).join(' · ')}
      atalho={{ para: '/app/contratos', texto: 'abrir os contratos' }}
    >
      {aVista.map(({ chave, clienteId, numero, texto, grave }) => (
        <LinhaDoCartao key={chave} tom={grave ? 'ruim' : 'atencao'}>
          <b>{clienteDe.get(clienteId)?.nome ?? seNaoVeio('clientes', 'cliente removido')}</b>
          {numero && <TextoApagado> · contrato {numero}</TextoApagado>} — {texto}
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
