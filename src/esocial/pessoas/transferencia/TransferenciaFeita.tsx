/*
 * Shows a transfer already made, read from the record whose id the ficha keeps, and offers to undo
 * it. The record is matched with the person's events to describe the origin and destination sides,
 * or replaced by a single note when both companies are the same employer.
 * `podeDesfazerTransferencia` decides whether undoing is possible and supplies the reason shown.
 */
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import { diaBr } from '@/data/calendario/textos'
import { useDoc } from '@/data/leituras/ganchos'
import { useToast } from '@/data/ui/avisos/toasts'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import type { PropsDaAba } from '../../central/useCentral'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import { Coluna, Notas, Travas } from '../pecas'
import { pedirNaJanela } from '../pedirNaJanela'
import type { PropsDaPessoa } from '../usePessoaNoEsocial'
import { ultimaVersao } from '../vinculo'
import { MATRIZ_E_FILIAL } from './conferirTransferencia'
import {
  eventosDaTransferencia,
  podeDesfazerTransferencia,
  type TransferenciaEntreEmpresas,
  textoDoLadoDaTransferencia,
} from './transferencia'

/**
 * The events come from all the companies, since the two sides of a transfer belong to different
 * ones; the current company's events alone would leave one side without its own.
 */
export function TransferenciaFeita({
  pessoa: { ficha, deTodasAsEmpresas: eventos },
  central,
}: PropsDaPessoa & PropsDaAba) {
  const avisar = useToast()
  const { transferenciaId, empresaId: fichaEmpresaId } = ficha
  // The hook is called even for a ficha without a transfer, passing null, because React needs the
  // same hooks in the same order on each render. The early return therefore comes after it.
  const { data: registro } = useDoc<TransferenciaEntreEmpresas>(
    COLECOES_DO_ESOCIAL.transferencias,
    transferenciaId || null,
  )
  if (!registro) return null
  const { origem, destino } = eventosDaTransferencia(registro, eventos)
  // `map` keeps the order of the pair, so `de` is the origin and `para` the destination.
  const [de, para] = [registro.empresaOrigemId, registro.empresaDestinoId].map(central.nomeDaEmpresa)
  const { pode, porque } = podeDesfazerTransferencia({ registro, fichaEmpresaId, eventos })
  // Nothing is sent on this click: it opens a confirmation that asks for a reason, and the request
  // goes out from `aoConfirmar` with that text.
  const desfazer = () =>
    central.confirmar({
      titulo: 'Desfazer a transferência',
      rotuloDoBotao: 'Desfazer',
      perigosa: true,
      pedeMotivo: true,
      texto: `A ficha de ${ficha.nome} volta para ${de}, e os rascunhos da transferência são descartados.`,
      async aoConfirmar({ motivo }) {
        // Awaited before the toast, so a rejected request never announces the transfer as undone.
        await pedirNaJanela(
          pedirAoEsocial<typeof import('./servidor/desfazerTransferencia.acao')>({
            acao: 'desfazerTransferencia',
            transferenciaId: registro.id,
            motivo,
          }),
        )
        avisar('Transferência desfeita.')
      },
    })
  return (
    <BlocoDaJanela titulo={`Transferência de ${de} para ${para} em ${diaBr(registro.dtTransf)}`}>
      <Coluna>
        <Notas
          notas={
            registro.mesmoEmpregador
              ? [MATRIZ_E_FILIAL]
              : [
                  `${de}: ${textoDoLadoDaTransferencia(registro.esocialOrigem, ultimaVersao(origem) ?? origem[0], 'S-2299')}`,
                  `${para}: ${textoDoLadoDaTransferencia(registro.esocialDestino, ultimaVersao(destino) ?? destino[0], 'S-2200')}`,
                ]
          }
        />
        <Travas travas={porque ? [porque] : []} />
        {central.podeAgir && pode && (
          <Botao variante="secundario" className="self-start" onClick={desfazer}>
            Desfazer a transferência
          </Botao>
        )}
      </Coluna>
    </BlocoDaJanela>
  )
}
