/*
 * Builds the confirmation requests for the three actions that work on the table as a whole:
 * filling it from the standard, accepting suggestions and generating S-1010 drafts. Each builder
 * returns the texts and an `aoConfirmar` that runs once the user agrees. Success is reported
 * through `deuCerto`; a failure is thrown for whoever called `aoConfirmar` to handle.
 */
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { pluralizar } from '@/data/texto/basico'
import type { Central } from '../../central/useCentral'
import type { PedidoDeConfirmacao } from '../../confirmacao/JanelaDeConfirmacao'
import { fraseDasFalhas } from '../../confirmacao/pedidoDaAcao'
import { executarPedidos } from '../../eventos/executarPedidos'
import type { ItemDaTabela } from './useTabelaDeRubricas'

type Confirmacao = (
  central: Central,
  itens: readonly ItemDaTabela[],
  deuCerto: (frase: string) => void,
) => PedidoDeConfirmacao

/**
 * Ignores the items it is given: the request carries just the company, and the server answers with
 * how many rubricas it created.
 */
export const montarDoPadrao: Confirmacao = ({ empresa }, _itens, deuCerto) => ({
  titulo: 'Montar a tabela a partir do padrão',
  rotuloDoBotao: 'Montar',
  texto:
    'Entra uma rubrica do padrão do sistema para cada verba da folha que ainda não tem a sua. Ficam a conferir pelo contador, e nada vai ao governo agora.',
  async aoConfirmar() {
    const { criadas } = await pedirAoEsocial<typeof import('../servidor/montarDoPadrao.acao')>({
      acao: 'montarDoPadrao',
      empresaId: empresa.id,
    })
    // Zero created isn't an error; it gets its own sentence, saying that every verba already has a
    // rubrica.
    deuCerto(
      criadas
        ? `${criadas} rubrica(s) do padrão na tabela — a conferir pelo contador.`
        : 'Todas as verbas já têm rubrica.',
    )
  },
})

export const aceitarSugestoes: Confirmacao = ({ empresa }, itens, deuCerto) => ({
  titulo: `Aceitar ${itens.length} sugestão(ões) de confiança alta`,
  rotuloDoBotao: `Aceitar ${itens.length}`,
  texto: (
    <>
      <p>
        Cada uma destas {itens.length} rubricas sem natureza recebe a natureza sugerida pelo nome. Aceitar{' '}
        <b>não confere</b>: elas continuam a conferir pelo contador, e nada vai ao governo agora.
      </p>
      <p>Só a confiança ALTA vai em lote. As de confiança média se aceitam uma a uma, olhando.</p>
    </>
  ),
  async aoConfirmar() {
    // Only the codes are sent, without the suggested natureza, so the value recorded is decided on
    // the server.
    const codigos = itens.map(({ codigo }) => codigo)
    const { alteradas, recusadas } = await pedirAoEsocial<typeof import('../servidor/aceitarSugestoes.acao')>({
      acao: 'aceitarSugestoes',
      empresaId: empresa.id,
      codigos,
    })
    const primeiras = recusadas.slice(0, 3).map(({ codigo, motivo }) => `${codigo} — ${motivo}`)
    // A partial refusal is thrown as an error even though some were accepted, so that the reasons
    // are seen; `deuCerto` isn't called then. With five codes and two refused it reads "3
    // aceita(s); 2 recusada(s)" and the reasons. At most three reasons are listed, to keep the
    // message short.
    if (recusadas.length)
      throw new Error(`${alteradas} aceita(s); ${recusadas.length} recusada(s): ${primeiras.join(' · ')}`)
    deuCerto(`${alteradas} rubrica(s) com a natureza da sugestão — a conferir pelo contador.`)
  },
})

export const gerarOsS1010: Confirmacao = ({ empresa, ambiente }, itens, deuCerto) => {
  // Rubricas not yet checked add a warning to the text but don't block the action.
  const aConferir = itens.filter(({ conferida }) => !conferida).length
  const atencao = aConferir
    ? ` Atenção: ${aConferir} ainda não foram conferidas pelo contador — no teste tudo bem; na produção, confira antes.`
    : ''
  const gerar = (codRubr: string) =>
    pedirAoEsocial<typeof import('../../eventos/servidor/gerar.acao')>({
      acao: 'gerar',
      empresaId: empresa.id,
      codigo: 'S-1010',
      referencia: { tipo: 'rubrica', codRubr },
    })
  // Lives outside the returned object's method, so it survives between attempts on the same
  // request. If two of ten fail, confirming again sends just those two and doesn't repeat the
  // eight already done.
  let faltam = itens.map(({ codigo }) => codigo)
  return {
    titulo: `Gerar o S-1010 de ${pluralizar(itens.length, 'rubrica', 'rubricas')}`,
    rotuloDoBotao: `Gerar ${itens.length}`,
    perigosa: ambiente === 'producao',
    texto: `Nasce um rascunho de S-1010 para cada rubrica ainda não enviada (ou alterada). Nada vai ao governo sem aprovação na aba Pede ação.${atencao}`,
    async aoConfirmar(_escrito, aoProgresso) {
      const tentados = faltam.length
      const { falhas, falharam } = await executarPedidos(faltam, gerar, aoProgresso)
      // Must come before the throw, or the next attempt would start again from the full list. The
      // failure sentence uses the number tried this time, while the success sentence counts the
      // whole batch, earlier attempts included.
      faltam = falharam
      if (falhas.length) throw new Error(fraseDasFalhas(falhas, tentados))
      deuCerto(`${itens.length} S-1010 gerado(s) como rascunho.`)
    },
  }
}
