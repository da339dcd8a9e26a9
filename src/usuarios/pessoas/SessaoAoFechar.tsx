/*
 * Offers one company-wide switch: whether closing the browser keeps people signed in. The box
 * reads its state from orgMeta rather than from local state, and a change goes to the server
 * function through gravar. It is disabled during a write and for those who do not administer the
 * whole company.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'

const conservarSessoes = noServidor<typeof import('../servidor/conservarSessoes.funcao')>('conservarSessoes')

export function SessaoAoFechar() {
  const { ator, orgMeta } = useAuth()
  const { gravar, gravando } = useGravacao()
  // Decides both whether the box responds and which explanation stands below it.
  const pode = administraAEmpresaToda(ator)

  const trocar = (conserva: boolean) =>
    gravar(async () => {
      // Awaited before the phrase is chosen, so a failed call never returns a success message.
      await conservarSessoes({ conserva })
      return conserva
        ? 'Quem fechar o navegador continua dentro do sistema.'
        : 'Quem fechar o navegador entra outra vez com a senha.'
    }, 'mudar o que acontece ao fechar o navegador')

  return (
    <SecaoDaPagina>
      <SecaoDoFormulario id="sessao" titulo="Ao fechar o navegador">
        <LinhaDeMarcar
          checked={orgMeta?.sessaoAoFecharNavegador === 'manter'}
          disabled={gravando || !pode}
          aoMudar={conserva => void trocar(conserva)}
          detalhe={
            pode
              ? 'Vale para todos. Não marque se várias pessoas usam o mesmo computador: quem o abrir entra na conta da última.'
              : 'Vale para todos: só muda isto quem administra a empresa toda.'
          }
        >
          Continuar dentro do sistema, sem pedir a senha
        </LinhaDeMarcar>
      </SecaoDoFormulario>
    </SecaoDaPagina>
  )
}
