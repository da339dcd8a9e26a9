/*
 * Edits the address and fills it from the postal code. Typing a code stores it in the form at once
 * and, when it is complete, starts a lookup whose answer is merged into whatever the form holds by
 * then. Because lookups overlap while someone types, a ref keeps the latest code and answers for
 * earlier ones are dropped. A separate button uses the same lookup only to set the eSocial
 * municipality, leaving the street fields as they are.
 */
import { useRef, useState } from 'react'
import { buscarCep } from '@/data/endereco/endereco'
import { UFS } from '@/data/endereco/ufs'
import { SelecaoDaTabela } from '@/data/tabelas/SelecaoDaTabela'
import { mascaraDeCep } from '@/data/texto/cep'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { mudarEsocial, TextoDaFicha } from './campos'
import { completarEndereco } from './completarEndereco'
import type { PropsDaAba } from './tipos'
import { idDoCampo } from './useCursorNoCampo'

export function AbaEndereco({ ficha }: PropsDaAba) {
  const { form, mudar, pode } = ficha
  const notify = useToast()
  // A ref rather than state: a lookup waiting for its answer keeps the values of its own render,
  // and only a ref lets it see what was typed since.
  const ultimoCep = useRef('')
  const [buscando, setBuscando] = useState(false)

  async function procurar(cep: string) {
    // Must come before the length test, so that erasing a digit also cancels the lookup in flight
    // for the complete code.
    ultimoCep.current = cep
    // A complete masked code has nine characters, as in 00000-000. With eight or fewer there is
    // nothing to look up, and the searching hint left by an earlier lookup is cleared.
    if (cep.length < 9) return setBuscando(false)
    setBuscando(true)
    const resposta = await buscarCep(cep)
    // Quem digitou outro CEP enquanto este era procurado não recebe a rua do anterior.
    if (ultimoCep.current !== cep) return
    // Reached only by the latest lookup, so an older answer cannot clear the hint while a newer
    // one is pending.
    setBuscando(false)
    // The function form receives the current form, since other fields may have been edited during
    // the wait. Without an answer, the address stays as typed.
    if (resposta) mudar(atual => completarEndereco(atual, resposta, pode.esocial))
  }

  function editarCep(digitado: string) {
    const cep = mascaraDeCep(digitado)
    mudar({ cep })
    // Not awaited, so typing goes on during the lookup; the code itself is already in the form.
    void procurar(cep)
  }

  async function municipioPeloCep() {
    setBuscando(true)
    const resposta = await buscarCep(form.cep ?? '')
    setBuscando(false)
    // Writes only the municipality code. An answer without an ibge value is treated like no
    // answer, and the person is told to pick from the list.
    if (resposta?.ibge) mudarEsocial(ficha, { codMunicEndereco: resposta.ibge })
    else notify('Não achei a cidade deste CEP. Escolha na lista.', 'error')
  }

  // The button needs eSocial permission and a complete code. The stored code is masked again
  // before it is measured, so one saved without the mask is judged by its masked form. It is
  // disabled during any lookup, including one started by typing.
  return (
    <SecaoDaPagina>
      <fieldset disabled={!pode.editar}>
        <SecaoDoFormulario id="endereco" titulo="Endereço">
          <GradeDoFormulario>
            <CampoForm label="CEP" hint={buscando ? 'Procurando o endereço…' : undefined}>
              <CampoTexto
                // Quem vem completar o endereço começa por aqui, que o CEP escreve o resto.
                id={idDoCampo('endereco')}
                value={form.cep ?? ''}
                inputMode="numeric"
                autoComplete="off"
                placeholder="00000-000"
                aria-busy={buscando}
                aoMudar={editarCep}
              />
            </CampoForm>
            <TextoDaFicha ficha={ficha} campo="logradouro" className="sm:col-span-2" />
            <TextoDaFicha ficha={ficha} campo="numero" />
            <TextoDaFicha ficha={ficha} campo="complemento" />
            <TextoDaFicha ficha={ficha} campo="bairro" />
            <TextoDaFicha ficha={ficha} campo="cidade" />
            <CampoForm label="UF">
              <Selecao value={form.uf ?? ''} aoEscolher={uf => mudar({ uf })} vazio="UF" opcoes={UFS} />
            </CampoForm>
            <CampoForm label="Município no eSocial" error={ficha.erros['esocial.codMunicEndereco']}>
              <SelecaoDaTabela
                id={idDoCampo('esocial.codMunicEndereco')}
                tabela="municipios"
                valor={form.esocial?.codMunicEndereco}
                disabled={!pode.esocial}
                aoMudar={codMunicEndereco => mudarEsocial(ficha, { codMunicEndereco })}
              />
            </CampoForm>
            {pode.esocial && mascaraDeCep(form.cep).length === 9 && (
              <div className="flex items-end self-stretch pb-0.5">
                <Botao variante="secundario" disabled={buscando} onClick={() => void municipioPeloCep()}>
                  Pelo CEP
                </Botao>
              </div>
            )}
          </GradeDoFormulario>
        </SecaoDoFormulario>
      </fieldset>
    </SecaoDaPagina>
  )
}
