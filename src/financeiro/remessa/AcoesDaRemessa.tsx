/*
 * Offers the remittance actions for the marked accounts: generate the Pix file, download an
 * earlier one again, or take accounts out of it. The last two look just at pending accounts
 * already in a remittance. One `aberta` state says which window is open, so the two cannot be open
 * together, and `limpar` drops the marks once a file is generated or a removal ends.
 */
import { useState } from 'react'
import { type Despesa, estaEmRemessa } from '@/data/lancamentos/despesa'
import { useToast } from '@/data/ui/avisos/toasts'
import { JanelaDeMotivo } from '@/data/ui/janelas/JanelaDeMotivo'
import { Botao } from '@/data/ui/pagina/Botao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { despesaAcao } from '../pagar/chamadas'
import { baixarDeNovo } from './gerarRemessa'
import { JanelaDaRemessa } from './JanelaDaRemessa'
import { recusaDaRetirada } from './recusaDaRemessa'

const fraseDaRetirada = (erro: unknown) => `Não consegui tirar da remessa. ${motivoDoErro(erro)}.`

/** Mandar ao banco as contas marcadas, ou trazê-las de volta. */
export function AcoesDaRemessa({ marcadas, limpar }: { marcadas: readonly Despesa[]; limpar: () => void }) {
  const notificar = useToast()
  const [aberta, setAberta] = useState<'gerar' | 'tirar'>()
  const fechar = () => setAberta(undefined)
  const noBanco = marcadas.filter(despesa => despesa.status === 'Pendente' && estaEmRemessa(despesa))
  // Reads the first two distinct file ids. With A and A, `deOutro` is undefined and the download
  // button shows; with A and B it hides, since one click fetches one file.
  const [arquivoId, deOutro] = new Set(noBanco.map(({ remessa }) => remessa?.arquivoId))

  const baixar = (id: string) => baixarDeNovo(id).then(notificar, erro => notificar(`${motivoDoErro(erro)}.`, 'error'))

  // The calls go one at a time. A failure ends the loop: accounts already taken out stay out, and
  // `limpar` does not run, so the marks are kept. `arquivoVisto` sends the file this screen was
  // showing for that account.
  async function tirar(motivo: string) {
    for (const { id, remessa } of noBanco)
      await despesaAcao({ acao: 'tirar-da-remessa', despesaId: id, motivo, arquivoVisto: remessa!.arquivo })
    limpar()
    return `${noBanco.length} conta(s) voltaram para o lote de pagamento.`
  }

  return (
    <>
      <Botao onClick={() => setAberta('gerar')}>Gerar arquivo Pix</Botao>
      {arquivoId && !deOutro && (
        <Botao variante="secundario" onClick={() => baixar(arquivoId)}>
          Baixar o arquivo de novo
        </Botao>
      )}
      {noBanco.length > 0 && (
        <Botao variante="secundario" onClick={() => setAberta('tirar')}>
          Tirar da remessa
        </Botao>
      )}
      {aberta === 'gerar' && <JanelaDaRemessa despesas={marcadas} aoGerar={limpar} aoFechar={fechar} />}
      <JanelaDeMotivo
        aberto={aberta === 'tirar'}
        titulo="Tirar da remessa"
        resumo="Isto não cancela nada no banco. Só tire o que ele recusou ou o que não foi enviado: senão a conta é paga duas vezes."
        rotulo="Motivo"
        botao={`Tirar ${noBanco.length} conta(s)`}
        conferir={recusaDaRetirada}
        fraseDoErro={fraseDaRetirada}
        aoFechar={fechar}
        aoConfirmar={tirar}
      />
    </>
  )
}
