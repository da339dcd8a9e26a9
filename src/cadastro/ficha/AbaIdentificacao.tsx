/*
 * Draws the identity and contact fields of an employee record and warns early when the CPF being
 * typed belongs to another record. The lookup runs in a hook that reacts to the form and returns
 * the other owner or null, which the tab turns into a notice with a link. Document and contact
 * fields appear only with full read permission, and one fieldset disables the whole form for those
 * who cannot edit.
 */
import { useEffect, useState } from 'react'
import { chavesDoRegistro } from '@/data/chaves/catalogo'
import type { DonoDaChave } from '@/data/chaves/duplicada'
import { outroDonoDaChave } from '@/data/chaves/reservas'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido, formatarCpf } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { AvisoDoCpfNoGoverno } from '@/esocial/pessoas/ficha/AvisoDoCpfNoGoverno'
import { TextoDaFicha } from './campos'
import { FotoDaFicha } from './FotoDaFicha'
import type { FichaAberta, PropsDaAba } from './tipos'

/** Quem já tem o CPF que se digita: melhor saber antes de preencher o resto. */
function useOutroComEsteCpf({ id, form, guardada }: FichaAberta): DonoDaChave | null {
  // The CPF is stored with its answer so that an answer can be matched to what is in the field
  // now.
  const [outro, setOutro] = useState<{ cpf: string; dono: DonoDaChave | null } | null>(null)
  // Empty unless the CPF differs from the saved one and is valid, so half-typed numbers and the
  // record's own CPF start no lookup.
  const cpf = form.cpf !== guardada?.cpf && cpfValido(form.cpf) ? form.cpf! : ''
  useEffect(() => {
    // An empty CPF yields an empty list, so chave is undefined and the effect stops there. Just
    // the first key from the catalogue is looked up.
    const [chave] = cpf ? chavesDoRegistro('funcionarios', { cpf }) : []
    if (!chave) return
    let vale = true
    outroDonoDaChave('funcionarios', chave, id ?? '').then(
      dono => vale && setOutro({ cpf, dono }),
      // Sem resposta, o servidor confere ao salvar.
      () => {},
    )
    // After another CPF is typed or another record opens, the pending answer must not overwrite
    // the newer one.
    return () => {
      vale = false
    }
  }, [cpf, id])
  // Hides an outdated owner at once. If the answer for A is stored and the field changes to B,
  // this returns null until the answer for B arrives.
  return outro && outro.cpf === cpf ? outro.dono : null
}

export function AbaIdentificacao({ ficha }: PropsDaAba) {
  const outro = useOutroComEsteCpf(ficha)
  const { pode, guardada, form } = ficha
  // Compares digits alone, so '123.456' and '123456' count as equal and a change of punctuation
  // raises no notice. It is false when the saved record has no CPF. It also proves to the compiler
  // that guardada exists where the notice receives it.
  const mudouOCpf = !!guardada?.cpf && soDigitos(form.cpf) !== soDigitos(guardada.cpf)
  return (
    <SecaoDaPagina>
      <fieldset disabled={!pode.editar} className="flex flex-col gap-6">
        <SecaoDoFormulario id="identificacao" titulo="Quem é" acoes={pode.foto && <FotoDaFicha ficha={ficha} />}>
          <GradeDoFormulario>
            <TextoDaFicha
              ficha={ficha}
              campo="nome"
              rotulo="Nome completo"
              required
              autoFocus={ficha.id === null}
              className="sm:col-span-2"
            />
            <TextoDaFicha ficha={ficha} campo="matricula" />
            {pode.lerTudo && (
              <>
                <div>
                  <TextoDaFicha
                    ficha={ficha}
                    campo="cpf"
                    inputMode="numeric"
                    placeholder="000.000.000-00"
                    escrever={texto => formatarCpf(texto).slice(0, 14)}
                  />
                  {outro && (
                    <AvisoEmLinha>
                      Já existe um cadastro com este CPF:{' '}
                      <LinkDeRota to={`/app/funcionarios?ficha=${outro.id}`}>{outro.nome || 'sem nome'}</LinkDeRota>
                    </AvisoEmLinha>
                  )}
                  {mudouOCpf && <AvisoDoCpfNoGoverno ficha={guardada} />}
                </div>
                <TextoDaFicha ficha={ficha} campo="rg" />
                <TextoDaFicha ficha={ficha} campo="rgOrgao" rotulo="Órgão emissor" placeholder="DETRAN-RJ" />
                <TextoDaFicha ficha={ficha} campo="pis" inputMode="numeric" />
              </>
            )}
          </GradeDoFormulario>
        </SecaoDoFormulario>
        {pode.lerTudo && (
          <SecaoDoFormulario id="contato" titulo="Contato">
            <GradeDoFormulario>
              <TextoDaFicha
                ficha={ficha}
                campo="tel"
                inputMode="tel"
                placeholder="(00) 00000-0000"
                escrever={mascaraDeTelefone}
              />
              <TextoDaFicha ficha={ficha} campo="email" type="email" />
            </GradeDoFormulario>
          </SecaoDoFormulario>
        )}
      </fieldset>
    </SecaoDaPagina>
  )
}
