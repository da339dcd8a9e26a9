/*
 * Lets one choose who confirms departures and returns for the whole fleet, and lists the cars that
 * have people of their own. The choice is edited as a draft and saved in two forms, uids and
 * people, derived from the same list. The cars' own lists are only shown here, since they are
 * changed in each car's record.
 */
import { useRascunhoAoVivo } from '@/data/ui/formulario/useRascunhoAoVivo'
import { SeletorDePessoas } from '@/data/ui/pessoas/SeletorDePessoas'
import type { PropsDaAba } from '../cadastrar/FrotaPage'
import { usePessoasDaEquipe } from '../cadastrar/usePessoasDaEquipe'
import type { PessoaDaFrota } from '../tipos'
import { CartaoDeAjuste } from './CartaoDeAjuste'
import { useGravarAjuste } from './useGravarAjuste'

/**
 * Building the uids from the people keeps both fields in the same order and with the same members;
 * never save one without the other.
 */
const aGravar = (recebedores: readonly PessoaDaFrota[]) => ({
  recebedoresUids: recebedores.map(({ uid }) => uid),
  recebedores,
})

export function AbaDeQuemConfirma({ frota: { config, veiculos } }: PropsDaAba) {
  const pessoas = usePessoasDaEquipe()
  const { salvar, gravando } = useGravarAjuste()
  // The uids rule: someone still in 'recebedores' but absent from recebedoresUids does not appear
  // as chosen, and leaves the stored list at the next save.
  const { form, aoAbrir, alterado, mudar, descartar } = useRascunhoAoVivo({
    recebedores: config.recebedores.filter(({ uid }) => config.recebedoresUids.includes(uid)),
  })
  const comOsSeus = veiculos.filter(({ recebedoresUids }) => recebedoresUids.length > 0)
  return (
    <CartaoDeAjuste
      titulo="Quem confirma a saída e dá baixa na volta"
      apoio="Estas pessoas conferem cada retirada e cada devolução, e assinam. Os responsáveis escolhidos no cadastro de um carro valem mais do que estes."
      mudou={alterado}
      salvando={gravando}
      aoDescartar={descartar}
      aoSalvar={async () => {
        // An empty selection is a valid choice and is saved as such, so there is no error check
        // before this.
        if (await salvar(aGravar(aoAbrir.recebedores), aGravar(form.recebedores), 'Responsáveis pela frota salvos.'))
          descartar()
      }}
    >
      <SeletorDePessoas
        pessoas={pessoas}
        escolhidas={form.recebedores}
        aoMudar={recebedores => mudar({ recebedores })}
        vazio="Ninguém escolhido: qualquer Admin ou Operacional confirma."
      />
      {comOsSeus.length > 0 && (
        <div className="text-sm">
          <h4 className="font-medium text-slate-900">Carros com responsáveis próprios</h4>
          <ul className="mt-1 text-slate-700">
            {comOsSeus.map(({ id, placa, recebedores }) => (
              <li key={id}>
                {placa}: {recebedores.map(({ nome }) => nome).join(', ')}
              </li>
            ))}
          </ul>
        </div>
      )}
    </CartaoDeAjuste>
  )
}
