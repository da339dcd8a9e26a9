/*
 * Fills the page of a client whose rollout has not begun and offers the button that starts it. The
 * button is disabled while the request is running, which avoids a second start from a double
 * click.
 */
import { ListChecks } from 'lucide-react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { implantacaoAcao } from '../chamadas'

export function IniciarImplantacao({ orgId, nome }: { orgId: string; nome: string }) {
  const { gravar, gravando } = useGravacao()
  const iniciar = () =>
    gravar(async () => {
      // The success sentence is returned only after the server call resolves, so a rejected call
      // never reaches it.
      await implantacaoAcao({ acao: 'iniciar', orgId })
      return 'Implantação iniciada. Diga quem responde e mande os links.'
    }, 'iniciar a implantação')
  return (
    <Vazio
      icone={<ListChecks />}
      titulo={`A implantação de ${nome} ainda não começou`}
      dica="O cliente recebe links para responder o que o sistema precisa saber: empresas, contador, departamento pessoal, clientes e postos."
      acao={
        <Botao disabled={gravando} onClick={() => void iniciar()}>
          Iniciar a implantação
        </Botao>
      }
    />
  )
}
