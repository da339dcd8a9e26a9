/*
 * Edits an address in parts and completes it from the CEP. The parent owns the address, and
 * changes go out as functions over the current parts, so a late answer does not overwrite what was
 * typed meanwhile. A full CEP starts a search, and its answer is used just while that CEP is still
 * the latest one typed. Changing the city or the state clears the IBGE code, which belonged to the
 * previous city.
 */
import { type ComponentProps, useRef, useState } from 'react'
import { buscarCep } from '@/data/endereco/endereco'
import { UFS } from '@/data/endereco/ufs'
import { mascaraDeCep } from '@/data/texto/cep'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import type { EnderecoEmPartes } from '../tipos'
import { completarPeloCep } from './endereco'

interface PropsDosCampos {
  valor: EnderecoEmPartes
  mudar: (como: (partes: EnderecoEmPartes) => EnderecoEmPartes) => void
  /** O endereço de uma linha só que o cadastro já tinha. */
  antigo?: string
}

/**
 * CEP and UF are missing because they have their own controls below, and the IBGE code because it
 * is not typed by hand.
 */
const CAMPOS: { campo: keyof EnderecoEmPartes; rotulo: string; exemplo?: string }[] = [
  { campo: 'logradouro', rotulo: 'Logradouro', exemplo: 'Rua, avenida…' },
  { campo: 'numero', rotulo: 'Número' },
  { campo: 'complemento', rotulo: 'Complemento', exemplo: 'Sala, bloco…' },
  { campo: 'bairro', rotulo: 'Bairro' },
  { campo: 'municipio', rotulo: 'Cidade' },
]

export function CamposDoEndereco({ valor, mudar, antigo }: PropsDosCampos) {
  // The hint also requires an empty street, so typing one hides it without resetting this flag.
  const [cepSemResposta, setCepSemResposta] = useState(false)
  // A ref, because editarCep reads it after waiting; a state value would still be the one from the
  // render that started the search.
  const ultimoCep = useRef('')

  // O código do IBGE é o da cidade que estava escrita.
  const editar = (campo: keyof EnderecoEmPartes, texto: string) =>
    mudar(partes => ({ ...partes, [campo]: texto, ...((campo === 'municipio' || campo === 'uf') && { ibge: '' }) }))

  async function editarCep(digitado: string) {
    const cep = mascaraDeCep(digitado)
    setCepSemResposta(false)
    // Recorded before the length check, so erasing a digit also discards a search in progress.
    ultimoCep.current = cep
    mudar(partes => ({ ...partes, cep }))
    // A complete masked CEP has 9 characters, eight digits and the hyphen, as in 01310-100.
    if (cep.length < 9) return
    const resposta = await buscarCep(cep)
    if (ultimoCep.current !== cep) return
    // The CEP is compared again inside the update because the parent can change the address
    // without passing through this field.
    if (resposta) mudar(partes => (partes.cep === cep ? completarPeloCep(partes, resposta) : partes))
    else setCepSemResposta(true)
  }

  const texto = (campo: keyof EnderecoEmPartes): ComponentProps<typeof CampoTexto> => ({
    value: valor[campo],
    onChange: ({ target }) => editar(campo, target.value),
    autoComplete: 'off',
  })

  return (
    <>
      {antigo?.trim() && (!valor.logradouro.trim() || !valor.municipio.trim()) && (
        <NotaDoFormulario>Hoje: {antigo}. Troca quando a rua e a cidade estiverem preenchidas.</NotaDoFormulario>
      )}
      <GradeDoFormulario minimo="11rem">
        <CampoForm
          label="CEP"
          hint={cepSemResposta && !valor.logradouro.trim() && 'CEP não encontrado. Preencha o endereço à mão.'}
        >
          <CampoTexto
            {...texto('cep')}
            id="empresa-cep"
            inputMode="numeric"
            placeholder="00000-000"
            aoMudar={texto => void editarCep(texto)}
          />
        </CampoForm>
        {CAMPOS.map(({ campo, rotulo, exemplo }) => (
          <CampoForm key={campo} label={rotulo}>
            <CampoTexto {...texto(campo)} placeholder={exemplo} />
          </CampoForm>
        ))}
        <CampoForm label="UF">
          <Selecao value={valor.uf} aoEscolher={valor => editar('uf', valor)} vazio="UF" opcoes={UFS} />
        </CampoForm>
      </GradeDoFormulario>
    </>
  )
}
