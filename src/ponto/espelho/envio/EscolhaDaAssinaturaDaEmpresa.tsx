/*
 * Lets the user decide whether the company also signs the timesheets, who signs for it and in
 * which order. It holds no state: each action merges a small change into valor and hands the whole
 * choice back through aoMudar. The screen follows from that value, going from no company
 * signature, to picking a person, to the card of the person picked.
 */
import { useSetoresDeAssinatura } from '@/assinaturas/ajustes/useConfigAssinaturas'
import {
  BotaoAssinaturaDaEmpresa,
  CartaoDoAssinanteDaEmpresa,
  EscolhaDoAssinanteDaEmpresa,
} from '@/assinaturas/enviar/AssinaturaDaEmpresa'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { assinanteDaEscolha, type EscolhaDaEmpresaNoEnvio } from './escolhaDaEmpresa'

/**
 * The valor strings are what gets stored in the choice, and as const keeps them as exact literals
 * so that aoMudar receives one of the two orders. The titulo of the selected one is also printed
 * below the control.
 */
const ORDENS = [
  {
    valor: 'empresa-primeiro',
    rotulo: 'Empresa assina primeiro',
    titulo:
      'O responsável assina todos de uma vez ("Assinar em lote") e cada colaborador recebe o espelho já assinado pela empresa.',
  },
  {
    valor: 'colaborador-primeiro',
    rotulo: 'Colaborador primeiro, empresa depois',
    titulo: 'O colaborador recebe o link agora; a empresa assina depois de cada resposta.',
  },
] as const

const NOTA =
  'O espelho sai com dois lugares de assinatura: o do colaborador e "Pela empresa: nome / cargo" (sem cargo, o setor). Quem assina pela empresa NÃO recebe e-mail por espelho: acha todos em Assinaturas → Minhas assinaturas → Assinar em lote, e confirma com um código só. Quem foi escolhido fica lembrado neste navegador.'

interface Props {
  valor: EscolhaDaEmpresaNoEnvio
  aoMudar: (escolha: EscolhaDaEmpresaNoEnvio) => void
}

export function EscolhaDaAssinaturaDaEmpresa({ valor, aoMudar }: Props) {
  const { setores, carregando, erro } = useSetoresDeAssinatura()
  // Starts from the current valor, so fields that are not mentioned survive. Two calls within the
  // same render would both start from the same valor, and the second would undo the first; fields
  // that change together must go in one call.
  const mudar = (mudanca: Partial<EscolhaDaEmpresaNoEnvio>) => aoMudar({ ...valor, ...mudanca })
  // Only switches the signature off. The sector, person and order stay in the choice, so switching
  // it on again brings them back.
  const remover = () => mudar({ com: false })
  // The signer is looked up again from the sectors on each render rather than kept in the choice.
  // When none is found, the picker is shown even though the signature is on.
  const assinante = assinanteDaEscolha(valor, setores)
  if (!valor.com)
    return (
      <div className="flex flex-col items-start gap-2 text-sm">
        <p>
          <b className="font-semibold">Sem assinatura da empresa</b> (o padrão): só o colaborador responde.
        </p>
        <BotaoAssinaturaDaEmpresa onClick={() => mudar({ com: true })} />
      </div>
    )
  // The order can be set before anyone is picked, since the control below does not depend on the
  // signer.
  return (
    <div className="flex flex-col gap-2 text-sm">
      {assinante ? (
        <CartaoDoAssinanteDaEmpresa
          {...assinante}
          aoRemover={remover}
          aoMudarCargo={cargo => mudar({ cargo })}
          extra={
            <Botao variante="secundario" onClick={() => mudar({ usuarioId: '' })}>
              Trocar o responsável
            </Botao>
          }
        />
      ) : (
        <EscolhaDoAssinanteDaEmpresa
          setores={setores}
          carregando={carregando}
          erro={erro?.message}
          titulo="Assinatura da empresa — escolha o setor e quem assina"
          rotuloDoBotao="Usar este responsável"
          rotuloDoCancelar="Remover"
          aoCancelar={remover}
          aoEscolher={({ setor, responsavel }) => mudar({ setorId: setor.id, usuarioId: responsavel.uid })}
        />
      )}
      <p className="mt-1 font-semibold">Ordem das assinaturas</p>
      <Segmentos
        rotulo="Ordem das assinaturas"
        valor={valor.ordem}
        opcoes={ORDENS}
        aoMudar={ordem => mudar({ ordem })}
      />
      <p>{ORDENS.find(ordem => ordem.valor === valor.ordem)?.titulo}</p>
      <NotaDoFormulario>{NOTA}</NotaDoFormulario>
    </div>
  )
}
