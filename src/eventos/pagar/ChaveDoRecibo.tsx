/*
 * Offers the switch that decides whether INSS is withheld from the providers' payments, and stores
 * it in the config item CONFIG_DO_RECIBO. What appears depends on useReciboDoPrestador: an
 * explanation when estado is not 'ligada', nothing while the setting is not ready or failed, and
 * the checkbox otherwise. A change goes through a confirmation inside gravar before it is written.
 */
import { setItem } from '@/data/gravacao/itens'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'
import { temPapel } from '@/sessao/permissoes/ator'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import { CONFIG_DO_RECIBO } from '../recibo/chaveDoRecibo'
import { useReciboDoPrestador } from '../recibo/useReciboDoPrestador'

/** Só quem trabalha com o contador pode descontar o INSS dos prestadores. */
export function ChaveDoRecibo() {
  const { ator } = useAuth()
  const { estado, chaveLigada, pronta, erro } = useReciboDoPrestador()
  const { gravar, gravando } = useGravacao()
  if (estado !== 'ligada')
    return (
      <p className="text-sm text-slate-600">
        As diárias saem inteiras. Para descontar o INSS dos prestadores, ative a {NOME_DA_CENTRAL_CONTABIL}, em
        Administração.
      </p>
    )
  // An unticked box here would show as a decision what has simply not been read.
  if (!pronta || erro) return null

  const mudar = (ligada: boolean) =>
    gravar(async () => {
      const sim = await pedirConfirmacao({
        titulo: ligada ? 'Descontar o INSS no pagamento?' : 'Parar de descontar o INSS?',
        tom: 'atencao',
        mensagem: ligada
          ? 'Os próximos arquivos do banco levam a diária menos o INSS do prestador. Os que já saíram não mudam.'
          : 'Os próximos arquivos do banco levam a diária inteira.',
        confirmar: ligada ? 'Descontar' : 'Parar',
      })
      // Declining leaves before the write. The box needs no undoing, because checked follows
      // chaveLigada from the hook and not a local copy.
      if (!sim) return null
      await setItem('config', CONFIG_DO_RECIBO, { ligada })
      return ligada ? 'O INSS passa a ser descontado no pagamento.' : 'As diárias voltam a ser pagas inteiras.'
    }, 'mudar o desconto do INSS')

  return (
    <LinhaDeMarcar
      checked={chaveLigada}
      disabled={gravando || !ator || !temPapel(ator, 'Admin')}
      aoMudar={ligada => void mudar(ligada)}
      detalhe="Recibo de contribuinte individual: a diária menos o INSS do prestador, até o teto do mês. Só o Administrador muda."
    >
      Descontar o INSS dos prestadores no pagamento
    </LinhaDeMarcar>
  )
}
